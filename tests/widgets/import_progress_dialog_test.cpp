/*
 * Checks that the user can't close the dialog while code can, and that Escape emits cancelled only
 * while cancelling is enabled.
 */
#include "widgets/import_progress_dialog.h"
#include "support/shown.h"

#include <QCloseEvent>
#include <QPushButton>
#include <QWindow>

#include <gtest/gtest.h>

TEST(ImportProgressDialog, UserCannotCloseIt) {
    ImportProgressDialog dialog;
    show_active(dialog);
    QTest::keyClick(&dialog, Qt::Key_Escape);
    EXPECT_TRUE(dialog.isVisible());
    dialog.close();
    EXPECT_FALSE(dialog.isVisible());
}

TEST(ImportProgressDialog, CanBeCancelledOnlyWhileEnabled) {
    ImportProgressDialog dialog;
    int cancels = 0;
    QObject::connect(&dialog, &ImportProgressDialog::cancelled, [&cancels] { ++cancels; });
    dialog.enable_cancel();
    show_active(dialog);
    QTest::keyClick(&dialog, Qt::Key_Escape);
    EXPECT_EQ(cancels, 1);
    QCloseEvent close;  // simulates clicking the window's close button
    QCoreApplication::sendEvent(dialog.windowHandle(), &close);
    dialog.disable_cancel();
    QTest::keyClick(&dialog, Qt::Key_Escape);
    // Gives the close request sent before disable_cancel the chance to arrive. If it still
    // counted, there would be two cancels.
    QCoreApplication::processEvents();
    EXPECT_EQ(cancels, 1) << "the pending close request is ignored, too";
    EXPECT_FALSE(dialog.findChild<QPushButton*>());
}
