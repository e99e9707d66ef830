#include "widgets/import_progress_dialog.h"
#include "support/shown.h"

#include <gtest/gtest.h>

TEST(ImportProgressDialog, IsClosedByItsJobAlone) {
    ImportProgressDialog dialog;
    show_active(dialog);
    QTest::keyClick(&dialog, Qt::Key_Escape);
    EXPECT_TRUE(dialog.isVisible());
    dialog.close();
    EXPECT_FALSE(dialog.isVisible());
}
