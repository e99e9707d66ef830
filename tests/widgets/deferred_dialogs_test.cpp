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

struct UnaskedDialogs : testing::Test {
    FakeUser user;
    QWidget page;

    void announce(const QString& title, QWidget* parent) const { InfoDialog::announce(parent, title, u"Message"_s); }
    void announce(const QString& title) { announce(title, &page); }

    void expect_shown(const QStringList& titles) const {
        EXPECT_TRUE(wait_for([&] { return user.dialogs.size() >= titles.size(); }));
        QStringList shown;
        for (const FakeUser::Shown& dialog : user.dialogs) shown.append(dialog.title);
        EXPECT_EQ(shown, titles);
    }
};

}  // namespace

TEST_F(UnaskedDialogs, WaitForAPauseInTheTypingAndComeOneAfterAnother) {
    user.answer = [](QDialog&) {
        EXPECT_TRUE(keyboard::rests_for(1s));
        keyboard::note_key();  // which closes this one, and must not close the next
        return QDialog::Accepted;
    };
    keyboard::note_key();
    announce(u"First"_s);
    announce(u"Second"_s);
    EXPECT_TRUE(user.dialogs.isEmpty()) << "the caller goes on";
    expect_shown({u"First"_s, u"Second"_s});
}

TEST_F(UnaskedDialogs, TakeNoKeyAndNoClickInTheirFirstSecond) {
    user.answer = [](QDialog& dialog) {
        QElapsedTimer since;
        since.start();
        show_active(dialog);
        auto& button = find<QPushButton>(dialog, "OkButton");
        EXPECT_TRUE(wait_for([&] {
            QTest::keyClick(dialog.windowHandle(), Qt::Key_Escape);
            QTest::keyClick(dialog.windowHandle(), Qt::Key_Space);
            QCloseEvent close;
            QSpontaneKeyEvent::setSpontaneous(&close);  // as from the desktop
            QCoreApplication::instance()->notify(&dialog, &close);
            QTest::mousePress(&button, Qt::LeftButton);
            EXPECT_TRUE(!button.isDown() || since.elapsed() > 900);
            QTest::mouseRelease(&button, Qt::LeftButton);
            return !dialog.isVisible();
        }));
        EXPECT_GT(since.elapsed(), 900);
        return dialog.result();
    };
    announce(u"Message"_s);
    expect_shown({u"Message"_s});
}

TEST_F(UnaskedDialogs, HearAfterThatThoughTheEventLoopIsHeldUp) {
    user.answer = [](QDialog& dialog) {
        show_active(dialog);
        dialog.grab();  // it is surely painted now
        QTimer::singleShot(1100, &dialog, [&dialog] {
            EXPECT_TRUE(wait_for(
                [&dialog] {
                    QTest::mouseClick(&find<QPushButton>(dialog, "OkButton"), Qt::LeftButton);
                    return !dialog.isVisible();
                },
                10));
            dialog.close();
        });
        QThread::msleep(1200);  // on a busy computer both timers are due at once
        EXPECT_TRUE(wait_for([&dialog] { return !dialog.isVisible(); }));
        return dialog.result();
    };
    announce(u"Message"_s);
    expect_shown({u"Message"_s});
}

TEST_F(UnaskedDialogs, WaitForOtherDialogsAndGoWithTheirParents) {
    auto* const dying = new QWidget;
    QDialog question;
    question.setModal(true);
    question.show();
    announce(u"Nobody's"_s, dying);
    announce(u"Message"_s);
    EXPECT_FALSE(wait_for([this] { return !user.dialogs.isEmpty(); }, 1));
    delete dying;
    question.close();
    expect_shown({u"Message"_s});
}
