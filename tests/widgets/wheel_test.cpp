/*
 * Turns the wheel over several controls in a scrolling page and checks that the page moves while
 * the controls keep their values. The fixture builds the page, and the test visits each control
 * twice, first without and then with focus.
 */
#include "widgets/wheel.h"
#include "support/shown.h"
#include "support/turn_wheel.h"
#include "widgets/number_box.h"
#include "widgets/styled_combo_box.h"

#include <QScrollArea>
#include <QScrollBar>
#include <QSlider>
#include <QTabBar>
#include <QVBoxLayout>

#include <gtest/gtest.h>

namespace {

struct ScrolledPage : testing::Test {
    ScrolledPage() {
        auto* content = new QWidget;
        auto* layout = new QVBoxLayout(content);
        slider = new QSlider(Qt::Horizontal);
        slider->setRange(0, 100);
        // The plain Qt slider and tab bar need this call, as they would otherwise react to the
        // wheel. The other two controls are tested as they come.
        ignore_wheel(slider);
        price = new PriceBox(99999.99, QStringLiteral("Price"));
        combo = new StyledComboBox;
        for (int i = 0; i < 100; ++i) combo->addItem(QString::number(i));
        for (QWidget* control : std::initializer_list<QWidget*>{slider, price, combo}) layout->addWidget(control);
        tabs = new QTabBar;
        for (const char* const name : {"English", "German"}) tabs->addTab(QString::fromLatin1(name));
        ignore_wheel(tabs);
        layout->addWidget(tabs);
        // Makes the content far higher than the window, so there is something to scroll.
        layout->addSpacing(3000);
        page.setWidget(content);
        page.setWidgetResizable(true);
        // Middle values leave room both ways, so a change in either direction would show.
        slider->setValue(50);
        price->setValue(50);
        combo->setCurrentIndex(50);
        show_active(page);
        // Takes the focus away from the controls for the first round.
        page.setFocus();
    }

    QList<double> values() const { return {double(slider->value()), price->value(), double(combo->currentIndex())}; }

    QScrollArea page;
    QSlider* slider;
    PriceBox* price;
    StyledComboBox* combo;
    QTabBar* tabs;
};

}  // namespace

TEST_F(ScrolledPage, WheelScrollsPageOverAllControls) {
    const QList<double> before = values();
    // The round without focus must come first, because setFocus() is not undone afterwards.
    for (const bool has_focus : {false, true}) {
        for (QWidget* control : std::initializer_list<QWidget*>{slider, price, combo, tabs}) {
            SCOPED_TRACE(control->metaObject()->className());
            page.verticalScrollBar()->setValue(0);
            if (has_focus) control->setFocus();
            turn_wheel(*control);
            EXPECT_GT(page.verticalScrollBar()->value(), 0);
            // Turning the wheel must not give focus to a control either.
            EXPECT_EQ(control->hasFocus(), has_focus);
        }
    }
    EXPECT_EQ(values(), before);
    EXPECT_EQ(tabs->currentIndex(), 0);
}
