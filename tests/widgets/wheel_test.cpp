#include "widgets/wheel.h"
#include "support/shown.h"
#include "support/turn_wheel.h"
#include "widgets/price_spin_box.h"
#include "widgets/styled_combo_box.h"

#include <QScrollArea>
#include <QScrollBar>
#include <QSlider>
#include <QSpinBox>
#include <QTabBar>
#include <QVBoxLayout>

#include <gtest/gtest.h>

namespace {

struct ScrolledPage : testing::Test {
    ScrolledPage() {
        auto* content = new QWidget;
        auto* layout = new QVBoxLayout(content);
        spin_box = new QSpinBox;
        spin_box->setRange(0, 100);
        slider = new QSlider(Qt::Horizontal);
        slider->setRange(0, 100);
        ignore_wheel_without_focus(spin_box);
        ignore_wheel_without_focus(slider);
        price = new PriceSpinBox(99999.99);
        combo = new StyledComboBox;
        for (int i = 0; i < 100; ++i) combo->addItem(QString::number(i));
        for (QWidget* control : std::initializer_list<QWidget*>{spin_box, slider, price, combo})
            layout->addWidget(control);
        tabs = new QTabBar;
        for (const char* const name : {"English", "German"}) tabs->addTab(QString::fromLatin1(name));
        ignore_wheel(tabs);
        layout->addWidget(tabs);
        layout->addSpacing(3000);
        page.setWidget(content);
        page.setWidgetResizable(true);
        spin_box->setValue(50);
        slider->setValue(50);
        price->setValue(50);
        combo->setCurrentIndex(50);
        show_active(page);
        page.setFocus();
    }

    QList<double> values() const {
        return {double(spin_box->value()), double(slider->value()), price->value(), double(combo->currentIndex())};
    }

    QScrollArea page;
    QSpinBox* spin_box;
    QSlider* slider;
    PriceSpinBox* price;
    StyledComboBox* combo;
    QTabBar* tabs;
};

}  // namespace

TEST_F(ScrolledPage, TheWheelPassesControlsWithoutFocusAndScrollsThePage) {
    const QList<double> before = values();
    for (QWidget* control : std::initializer_list<QWidget*>{spin_box, slider, price, combo}) {
        page.verticalScrollBar()->setValue(0);
        turn_wheel(*control);
        EXPECT_GT(page.verticalScrollBar()->value(), 0) << control->metaObject()->className();
        EXPECT_FALSE(control->hasFocus());
    }
    EXPECT_EQ(values(), before);
}

TEST_F(ScrolledPage, TheWheelTurnsTheControlThatHasTheFocus) {
    const QList<double> before = values();
    for (QWidget* control : std::initializer_list<QWidget*>{spin_box, slider, price, combo}) {
        control->setFocus();
        turn_wheel(*control);
    }
    for (int i = 0; i < before.size(); ++i) EXPECT_NE(values()[i], before[i]) << i;
    EXPECT_EQ(page.verticalScrollBar()->value(), 0);
}

TEST_F(ScrolledPage, TheWheelNeverTurnsTabs) {
    tabs->setFocus();
    turn_wheel(*tabs);
    EXPECT_EQ(tabs->currentIndex(), 0);
    EXPECT_GT(page.verticalScrollBar()->value(), 0);
}
