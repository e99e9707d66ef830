/*
 * Tests a message line that offers to undo the last step by button or by Ctrl+Z and reports both
 * through one signal. Before the shortcut takes effect, the line may get a question from a
 * callback; it then shows the question and waits for a second press. The tests count the signals
 * while they hold keys, move the focus, hide the line or change its message. All but the key
 * filter test use the same small page, with a text field, a button and a filler above the line.
 */
#include "widgets/undo_line.h"

#include "support/control.h"
#include "support/shown.h"
#include "widgets/shortcut_repeat_filter.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QVBoxLayout>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// The layout makes the page the parent of all these widgets, so the raw pointers need no delete
// and stay valid as long as the page. The callback captures this, so the object must stay where it
// was built.
struct PageWithLine {
    PageWithLine() {
        auto* const column = new QVBoxLayout(&page);
        column->addWidget(title = new QLineEdit);
        column->addWidget(button = new QPushButton);
        // The stretch factor gives the filler all spare height, so a line that needs more room
        // takes it from here.
        column->addWidget(list = new QWidget, 1);
        // Hands out the question once and leaves it empty, so a second press finds nothing more to
        // ask.
        line = new UndoLine(&page, [this] { return std::exchange(question, {}); });
        column->addWidget(line);
        page.resize(700, 300);
        show_active(page);
    }

    QWidget page;
    QLineEdit* title;
    QPushButton* button;
    QWidget* list;
    UndoLine* line;
    QString question;
};

}  // namespace

TEST(UndoLine, LongTextCoversNothing) {
    PageWithLine shown;
    // The line must be as high as its wrapped text needs at the current width, start below the
    // filler and lie within the page.
    const auto shows_whole_line = [&] {
        const QRect line = shown.line->geometry();
        return line.height() >= shown.line->heightForWidth(line.width()) &&
               shown.list->geometry().bottom() < line.top() && shown.page.rect().contains(line);
    };
    // Twenty repeats make 320 characters, too many for one row at these widths.
    for (const int repeated : {1, 20})
        for (const QSize size : {QSize(500, 400), QSize(900, 400)}) {
            shown.page.resize(size);
            shown.line->offer_undo(QString(u"Texts replaced. "_s).repeated(repeated));
            EXPECT_TRUE(wait_for([&] { return shown.page.size() == size && shows_whole_line(); }, 10)) << repeated;
        }
}

/// Some systems send the repeats of a held key as separate presses, with or without a release before each.
TEST(UndoLine, HeldKeyUndoesOnce) {
    PageWithLine shown;
    // The focus must be outside the text field, which would keep Ctrl+Z for itself.
    shown.button->setFocus();
    const QSignalSpy undo(shown.line, &UndoLine::undo_requested);
    QWindow* const window = shown.page.windowHandle();
    const auto press = [window] { QTest::keyPress(window, Qt::Key_Z, Qt::ControlModifier); };
    const auto release = [window] { QTest::keyRelease(window, Qt::Key_Z, Qt::ControlModifier); };
    // Four presses without a release count as one held key.
    for (int repeat = 0; repeat < 4; ++repeat) press();
    release();
    EXPECT_EQ(undo.count(), 1);
    QTest::qWait(50);  // long enough for the next press not to count as a repeat
    // Here each press has its own release, but they follow so quickly that they still count as one
    // held key and add a single undo.
    for (int repeat = 0; repeat < 4; ++repeat) {
        press();
        release();
    }
    EXPECT_EQ(undo.count(), 2);
}

/// On a Cyrillic keyboard, the key code of "Z" changes when Ctrl is released.
TEST(UndoLine, DetectsReleaseWithDifferentKeyCode) {
    QObject receiver;
    ShortcutRepeatFilter presses(QKeySequence::Undo, &receiver);
    const auto send = [&receiver](QEvent::Type type, int key, Qt::KeyboardModifiers modifiers) {
        // The scan code stands for the physical key. It is what the release below still shares
        // with the press, as key code and modifiers both differ.
        constexpr quint32 SCAN_CODE = 52;
        QKeyEvent event(type, key, modifiers, SCAN_CODE, 0, 0);
        QCoreApplication::sendEvent(&receiver, &event);
    };
    for (int press = 1; press <= 3; ++press) {
        send(QEvent::ShortcutOverride, Qt::Key_Z, Qt::ControlModifier);
        // Must hold in all three rounds: a release that went unnoticed would make the second press
        // look like a repeat.
        EXPECT_TRUE(presses.consume_press()) << press;
        send(QEvent::KeyRelease, 0x042f, Qt::NoModifier);
    }
}

TEST(UndoLine, TextFieldsKeepTheirOwnUndo) {
    PageWithLine shown;
    const QSignalSpy undo(shown.line, &UndoLine::undo_requested);
    shown.title->setFocus();
    QTest::keyClicks(shown.title, u"Cat"_s);
    // The field undoes its own typing first, which empties it.
    QTest::keyClick(shown.title, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(shown.title->text(), QString());
    QTest::keyClick(shown.title, Qt::Key_Z, Qt::ControlModifier);  // must not undo changes outside the field
    EXPECT_EQ(undo.count(), 0);

    shown.button->setFocus();
    QTest::keyClick(shown.button, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(undo.count(), 1);
    shown.line->offer_undo(u"Two listings deleted."_s);
    auto* const button = shown.line->findChild<QPushButton*>(u"UndoButton"_s);
    QTest::mouseClick(button, Qt::LeftButton);
    // The click before has already brought the count to 2, so a hasty double click must not undo
    // another step.
    QTest::mouseDClick(button, Qt::LeftButton);
    EXPECT_EQ(undo.count(), 2);
}

TEST(UndoLine, AsksOnceAndOnlyForShortcut) {
    PageWithLine shown;
    const QSignalSpy undo(shown.line, &UndoLine::undo_requested);
    shown.button->setFocus();
    shown.question = u"5 listings imported."_s;
    // The first press uses up the question and only shows it; the second confirms it and emits the
    // signal.
    QTest::keyClick(shown.button, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(undo.count(), 0);
    EXPECT_EQ(shown.line->findChild<QLabel*>()->text(), u"Press Ctrl+Z again to undo \"5 listings imported.\"");
    QTest::keyClick(shown.button, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(undo.count(), 1);
    // A question is waiting again, but the button undoes at once, without asking.
    shown.question = u"5 listings imported."_s;
    QTest::mouseClick(shown.line->findChild<QPushButton*>(u"UndoButton"_s), Qt::LeftButton);
    EXPECT_EQ(undo.count(), 2);
}

TEST(UndoLine, AsksAgainIfQuestionWasHidden) {
    PageWithLine shown;
    const QSignalSpy undo(shown.line, &UndoLine::undo_requested);
    const auto* const text = shown.line->findChild<QLabel*>();
    const auto press = [&shown] { QTest::keyClick(shown.button, Qt::Key_Z, Qt::ControlModifier); };
    const auto close = [&shown] { click(*shown.line, u"Hide this message"_s); };
    shown.button->setFocus();
    shown.question = u"5 listings imported."_s;
    press();
    // The callback gave its question to the first press and is empty now. The line itself must
    // therefore remember that the question was closed unanswered and show it again.
    close();
    press();
    EXPECT_EQ(undo.count(), 0);
    EXPECT_TRUE(shown.line->isVisible());
    EXPECT_EQ(text->text(), u"Press Ctrl+Z again to undo \"5 listings imported.\"");
    press();
    EXPECT_EQ(undo.count(), 1);
}

TEST(UndoLine, AsksBeforeNextUndoOnceHidden) {
    PageWithLine shown;
    const QSignalSpy undo(shown.line, &UndoLine::undo_requested);
    const auto press = [&shown] { QTest::keyClick(shown.button, Qt::Key_Z, Qt::ControlModifier); };
    shown.button->setFocus();
    // The second text names the step that the next undo would revert. While it is visible, a press
    // needs no question.
    shown.line->show_outcome(u"5 imported listings removed."_s, u"Listing #7 deleted."_s);
    press();
    EXPECT_EQ(undo.count(), 1) << "the line names the next step";
    // The line hides by itself after a while. From then on the next step is no longer in sight, so
    // a press first asks, with the name given above, although the callback returns nothing.
    ASSERT_TRUE(wait_for([&shown] { return shown.line->isHidden(); }));
    press();
    EXPECT_EQ(undo.count(), 1);
    EXPECT_EQ(shown.line->findChild<QLabel*>()->text(), u"Press Ctrl+Z again to undo \"Listing #7 deleted.\"");
    press();
    EXPECT_EQ(undo.count(), 2);
}

TEST(UndoLine, NamesNextStepWithoutButtonAfterUndo) {
    PageWithLine shown;
    shown.line->offer_undo(u"Texts in 5 languages replaced in 300 listings."_s);
    auto* const button = shown.line->findChild<QPushButton*>(u"UndoButton"_s);
    // Taken while the button is still laid out, because the next call hides it.
    const QPoint pointer = button->mapTo(&shown.page, button->rect().center());
    shown.line->show_outcome(u"Undone."_s, u"Import."_s);
    EXPECT_FALSE(button->isVisible());
    EXPECT_EQ(shown.line->findChild<QLabel*>()->text(), u"Undone.\nNext, Ctrl+Z will undo \"Import.\"");
    EXPECT_TRUE(shown.line->geometry().contains(pointer)) << "a double click must not hit a control below";
    EXPECT_FALSE(qobject_cast<QPushButton*>(shown.page.childAt(pointer)));
    // Without a next step, the text has no second row.
    shown.line->show_outcome(u"Undone."_s, {});
    EXPECT_EQ(shown.line->findChild<QLabel*>()->text(), u"Undone.");
    // A new offer must bring back the button that the outcome had hidden.
    shown.line->offer_undo(u"One listing deleted."_s);
    EXPECT_TRUE(button->isVisible());
}
