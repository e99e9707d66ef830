/*
 * Checks that a focused control hands the focus to its parent when it is disabled or hidden, and
 * not to the next control, as Qt would do by itself.
 */
#include "widgets/focus.h"

#include <QLineEdit>
#include <QPushButton>

#include <gtest/gtest.h>

TEST(Focus, MovesToParentOfDisabledOrHiddenControl) {
    for (const auto set_available : {&set_enabled, &set_visible}) {
        QWidget window;
        QPushButton button(&window);
        const QLineEdit next(&window);
        window.show();
        button.setFocus();
        set_available(button, false);
        EXPECT_EQ(window.focusWidget(), &window);
    }
}
