/*
 * Checks which signal or callback follows from each menu entry of FileActionsButton and each
 * button of EmptyStateWidget. Opening the menu may block the click, so the key presses are
 * scheduled with a timer before the click, and a flag tells when they are done.
 */
#include "support/find.h"
#include "support/shown.h"
#include "support/wait.h"
#include "widgets/empty_state_widget.h"
#include "widgets/file_actions_button.h"

#include <QMenu>
#include <QSignalSpy>
#include <QTimer>

#include <gtest/gtest.h>

TEST(FileActionsButton, EmitsSignalOfChosenAction) {
    FileActionsButton button;
    const QSignalSpy imported(&button, &FileActionsButton::import_requested);
    const QSignalSpy exported(&button, &FileActionsButton::export_requested);
    const QSignalSpy downloaded(&button, &FileActionsButton::download_requested);
    show_active(button);
    // Entries count from 1: choose(2) presses Down twice and then Return. With 0, the menu is
    // closed with Escape, which must not emit anything.
    const auto choose = [&button](int entry) {
        bool chosen = false;
        QTimer::singleShot(0, &button, [&] {
            for (int i = 0; i < entry; ++i) QTest::keyClick(button.menu(), Qt::Key_Down);
            QTest::keyClick(button.menu(), entry > 0 ? Qt::Key_Return : Qt::Key_Escape);
            chosen = true;
        });
        QTest::mouseClick(&button, Qt::LeftButton);  // may block until the menu has closed
        // Also keeps the local flag alive until the timer, which refers to it, has run.
        ASSERT_TRUE(wait_for([&] { return chosen; }));
    };
    choose(0);
    choose(2);
    // The only signal so far belongs to the second entry, so closing the menu with Escape has
    // emitted none.
    EXPECT_EQ(exported.count(), 1);
    EXPECT_EQ(imported.count() + downloaded.count(), 0);
    choose(1);
    choose(3);
    EXPECT_EQ(imported.count(), 1);
    EXPECT_EQ(downloaded.count(), 1);
}

TEST(FileActionsButton, IsNotHighlightedOnceMenuHasClosed) {
    FileActionsButton button;
    show_active(button);
    bool has_chosen = false;
    QTimer::singleShot(0, &button, [&] {
        // Puts the mouse pointer below the button, where the menu is open, so the button must not
        // look hovered after the menu has closed.
        QCursor::setPos(button.mapToGlobal(QPoint(20, button.height() + 20)));
        button.setAttribute(Qt::WA_UnderMouse);  // Qt doesn't reset it while a menu is open
        QTest::keyClick(button.menu(), Qt::Key_Down);
        QTest::keyClick(button.menu(), Qt::Key_Return);
        has_chosen = true;
    });
    QTest::mouseClick(&button, Qt::LeftButton);  // may block until the menu has closed
    ASSERT_TRUE(wait_for([&] { return has_chosen; }));
    EXPECT_FALSE(button.underMouse());
}

TEST(EmptyStateWidget, OffersAddingAndImporting) {
    int added = 0;
    int imported = 0;
    EmptyStateWidget notice([&] { ++added; }, [&] { ++imported; });
    show_active(notice);
    QTest::mouseClick(&find<QPushButton>(notice, "PrimaryButton"), Qt::LeftButton);
    EXPECT_EQ(added, 1);
    EXPECT_EQ(imported, 0);
    QTest::mouseClick(&find<QPushButton>(notice, "SecondaryButton"), Qt::LeftButton);
    EXPECT_EQ(added, 1);
    EXPECT_EQ(imported, 1);
}
