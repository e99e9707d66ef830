#include "widgets/focus.h"

#include <QLineEdit>
#include <QPushButton>

#include <gtest/gtest.h>

TEST(Focus, GoesToNoOtherControlAlsoInAWindowBehindOthers) {
    for (const auto take_away : {&set_enabled, &set_visible}) {
        QWidget window;
        QPushButton button(&window);
        const QLineEdit next(&window);
        window.show();
        button.setFocus();
        take_away(button, false);
        EXPECT_EQ(window.focusWidget(), &window);
    }
}
