/*
 * Checks the messages that InfoDialog::show_deferred opens later instead of at once. Each test
 * tells the fake user how to answer, queues messages and then waits until the fake user has
 * recorded the expected titles. The answer callback plays the user while a dialog is open and
 * supplies its result, so the checks on timing sit inside it. The widget passed as parent matters
 * as well, because a message is dropped if its parent is deleted before its turn comes.
 */
#include "foundation/keyboard.h"
#include "support/fake_user.h"
#include "support/find.h"
#include "support/shown.h"
#include "widgets/info_dialog.h"

#include <QElapsedTimer>
#include <QPushButton>
#include <QThread>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct DeferredDialogs : testing::Test {
    FakeUser user;
    QWidget page;

    void queue_message(const QString& title, QWidget* parent) const {
        InfoDialog::show_deferred(parent, title, u"Message"_s);
    }
    void queue_message(const QString& title) { queue_message(title, &page); }

    // Waits for at least as many dialogs as there are titles, then compares the whole list, so a
    // wrong order fails and so does an extra dialog recorded by then.
    void expect_shown(const QStringList& titles) const {
        EXPECT_TRUE(wait_for([&] { return user.dialogs.size() >= titles.size(); }));
        QStringList shown;
        for (const FakeUser::Shown& dialog : user.dialogs) shown.append(dialog.title);
        EXPECT_EQ(shown, titles);
    }
};

}  // namespace

TEST_F(DeferredDialogs, OpenOneByOneOnceTypingPauses) {
    user.answer = [](QDialog&) {
        // Holds for both dialogs: the first has to wait out the key press recorded before
        // queueing, the second the one recorded by the first answer.
        EXPECT_TRUE(keyboard::is_idle_for(1s));
        keyboard::record_key_press();  // the key closes this dialog and must not close the next one
        return QDialog::Accepted;
    };
    keyboard::record_key_press();
    queue_message(u"First"_s);
    queue_message(u"Second"_s);
    EXPECT_TRUE(user.dialogs.isEmpty()) << "the caller must not be blocked";
    expect_shown({u"First"_s, u"Second"_s});
}

TEST_F(DeferredDialogs, IgnoreInputInTheirFirstSecond) {
    user.answer = [](QDialog& dialog) {
        QElapsedTimer timer;
        timer.start();
        show_active(dialog);
        auto& button = find<QPushButton>(dialog, "OkButton");
        // Repeats all ways of closing the dialog until one of them works. The check after the loop
        // then fails if that happened within 900 ms, which leaves 100 ms of slack below the second
        // named by the test.
        EXPECT_TRUE(wait_for([&] {
            QTest::keyClick(dialog.windowHandle(), Qt::Key_Escape);
            QTest::keyClick(dialog.windowHandle(), Qt::Key_Space);
            QCloseEvent close;
            QSpontaneKeyEvent::setSpontaneous(&close);  // simulates clicking the window's close button
            // Calls notify directly because sendEvent would reset the spontaneous flag set above.
            QCoreApplication::instance()->notify(&dialog, &close);
            QTest::mousePress(&button, Qt::LeftButton);
            EXPECT_TRUE(!button.isDown() || timer.elapsed() > 900);
            QTest::mouseRelease(&button, Qt::LeftButton);
            return !dialog.isVisible();
        }));
        EXPECT_GT(timer.elapsed(), 900);
        return dialog.result();
    };
    queue_message(u"Message"_s);
    expect_shown({u"Message"_s});
}

TEST_F(DeferredDialogs, AcceptInputAfterBlockedEventLoop) {
    user.answer = [](QDialog& dialog) {
        show_active(dialog);
        dialog.grab();  // makes sure that the dialog has been painted
        // Already due when the sleep of 1200 ms ends, so the clicks start as soon as events are
        // processed again. If no click works, close() still ends the dialog after the failure has
        // been recorded.
        QTimer::singleShot(1100, &dialog, [&dialog] {
            EXPECT_TRUE(wait_for(
                [&dialog] {
                    QTest::mouseClick(&find<QPushButton>(dialog, "OkButton"), Qt::LeftButton);
                    return !dialog.isVisible();
                },
                10));
            dialog.close();
        });
        // Simulate a busy computer. During this sleep, both the timer above and the time in which the dialog ignores
        // input expire.
        QThread::msleep(1200);
        EXPECT_TRUE(wait_for([&dialog] { return !dialog.isVisible(); }));
        return dialog.result();
    };
    queue_message(u"Message"_s);
    expect_shown({u"Message"_s});
}

TEST_F(DeferredDialogs, WaitForOtherDialogsAndVanishWithTheirParent) {
    auto* const deleted_parent = new QWidget;
    QDialog question;
    question.setModal(true);
    question.show();
    queue_message(u"Orphan"_s, deleted_parent);
    queue_message(u"Message"_s);
    // The modal question holds back both messages, so this wait is expected to run out. The parent
    // is deleted before the question closes, which leaves only the second message to show.
    EXPECT_FALSE(wait_for([this] { return !user.dialogs.isEmpty(); }, 1));
    delete deleted_parent;
    question.close();
    expect_shown({u"Message"_s});
}
