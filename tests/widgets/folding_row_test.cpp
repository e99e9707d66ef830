#include "widgets/folding_row.h"
#include "support/shown.h"
#include "support/wait.h"
#include "widgets/button.h"

#include <QAccessible>
#include <QHBoxLayout>
#include <QHelpEvent>
#include <QToolTip>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

Button* button(const QString& text) { return make_button({.text = text, .icon = u"fa5s.copy"_s}); }

}  // namespace

TEST(FoldingRow, ItsButtonsLoseTheirTextsBeforeItFolds) {
    Button* const run = button(u"Run All Listings"_s);
    Button* const copy = button(u"Copy to Selected"_s);
    Button* const remove = button(u"Delete Selected"_s);
    auto* const first = new QHBoxLayout;
    first->addWidget(run);
    auto* const second = new QHBoxLayout;
    second->addWidget(copy);
    second->addWidget(remove);
    QWidget window;  // as a window, the row would not let itself be made narrow
    window.resize(800, 200);
    FoldingRow& row = *new FoldingRow(first, second, 5, {{copy, remove}, {run}});
    row.setParent(&window);
    show_active(window);

    struct Look {
        bool has_run_text, has_other_texts, is_folded;
        bool operator==(const Look&) const = default;
    };
    const auto looks_at = [&](int width, const Look& expected) {
        row.resize(width, 150);
        return wait_for(
            [&] {
                return Look{run->is_text_shown(), copy->is_text_shown(), copy->y() > run->geometry().bottom()} ==
                           expected &&
                       remove->is_text_shown() == copy->is_text_shown();
            },
            10);
    };
    const int whole = row.sizeHint().width();
    const int short_others = whole - copy->width_of_text() - remove->width_of_text();
    const int short_all = short_others - run->width_of_text();
    EXPECT_TRUE(looks_at(whole, {true, true, false}));
    EXPECT_TRUE(looks_at(whole - 1, {true, false, false}));
    EXPECT_TRUE(looks_at(short_others, {true, false, false}));
    EXPECT_TRUE(looks_at(short_others - 1, {false, false, false}));
    EXPECT_TRUE(looks_at(short_all - 1, {false, false, true}));

    EXPECT_EQ(QAccessible::queryAccessibleInterface(copy)->text(QAccessible::Name), u"Copy to Selected");
    QHelpEvent pointing(QEvent::ToolTip, {}, copy->mapToGlobal(QPoint(5, 5)));
    QCoreApplication::sendEvent(copy, &pointing);
    EXPECT_EQ(QToolTip::text(), u"Copy to Selected");

    EXPECT_TRUE(looks_at(whole, {true, true, false}));
}

TEST(FoldingRow, KeepsAShortTextWhereALongOneDoesNotFit) {
    Button* const import = button(u"Import Listings from a Workbook"_s);
    Button* const cancel = button(u"Cancel"_s);
    auto* const first = new QHBoxLayout;
    first->addWidget(import);
    auto* const second = new QHBoxLayout;
    second->addWidget(cancel);
    QWidget window;
    window.resize(800, 200);
    FoldingRow& row = *new FoldingRow(first, second, 5, {{cancel}, {import}});
    row.setParent(&window);
    show_active(window);
    const int with_import = row.sizeHint().width() - cancel->width_of_text();
    row.resize(with_import, 50);
    EXPECT_TRUE(wait_for([&] { return import->is_text_shown() && !cancel->is_text_shown(); }, 10));
    row.resize(with_import - 1, 50);
    EXPECT_TRUE(wait_for([&] { return !import->is_text_shown() && cancel->is_text_shown(); }, 10));
}
