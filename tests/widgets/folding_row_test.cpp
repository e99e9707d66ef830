/*
 * Checks how a FoldingRow adapts to its width: it hides button texts group by group, and moves its
 * second part below the first only if that isn't enough. The tests calculate the limits from the
 * size hint and the widths of the texts, resize the row and then wait for the expected state,
 * because it may be reached only after resize has returned.
 */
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

TEST(FoldingRow, HidesButtonTextsBeforeFolding) {
    Button* const run = button(u"Run All Listings"_s);
    Button* const copy = button(u"Copy to Selected"_s);
    Button* const remove = button(u"Delete Selected"_s);
    auto* const first = new QHBoxLayout;
    first->addWidget(run);
    auto* const second = new QHBoxLayout;
    second->addWidget(copy);
    second->addWidget(remove);
    QWidget window;  // needed because a row without a parent couldn't become narrow enough
    window.resize(800, 200);
    // The last argument lists the groups in the order in which they lose their texts: copy and
    // remove together, then run.
    FoldingRow& row = *new FoldingRow(first, second, 5, {{copy, remove}, {run}});
    row.setParent(&window);
    show_active(window);

    struct State {
        bool has_run_text, has_other_texts, is_folded;
        bool operator==(const State&) const = default;
    };
    const auto has_state_at = [&](int width, const State& expected) {
        row.resize(width, 150);
        return wait_for(
            [&] {
                // The row counts as folded once copy lies below run. Copy and remove belong to one
                // group, so their texts must be shown or hidden together.
                return State{run->is_text_shown(), copy->is_text_shown(), copy->y() > run->geometry().bottom()} ==
                           expected &&
                       remove->is_text_shown() == copy->is_text_shown();
            },
            10);
    };
    const int full_width = row.sizeHint().width();
    // Each limit is the previous one minus the texts of the group that is hidden next. The checks
    // below use widths that just fit and widths that are one pixel too small.
    const int width_without_others = full_width - copy->width_of_text() - remove->width_of_text();
    const int width_without_texts = width_without_others - run->width_of_text();
    EXPECT_TRUE(has_state_at(full_width, {true, true, false}));
    EXPECT_TRUE(has_state_at(full_width - 1, {true, false, false}));
    EXPECT_TRUE(has_state_at(width_without_others, {true, false, false}));
    EXPECT_TRUE(has_state_at(width_without_others - 1, {false, false, false}));
    EXPECT_TRUE(has_state_at(width_without_texts - 1, {false, false, true}));

    // A button without its visible text must still tell its name to screen readers and in its
    // tooltip.
    EXPECT_EQ(QAccessible::queryAccessibleInterface(copy)->text(QAccessible::Name), u"Copy to Selected");
    QHelpEvent tooltip_request(QEvent::ToolTip, {}, copy->mapToGlobal(QPoint(5, 5)));
    QCoreApplication::sendEvent(copy, &tooltip_request);
    EXPECT_EQ(QToolTip::text(), u"Copy to Selected");

    EXPECT_TRUE(has_state_at(full_width, {true, true, false}));
}

TEST(FoldingRow, KeepsShortTextIfLongOneDoesNotFit) {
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
    // Just wide enough for the long text if Cancel goes without its own.
    const int with_import = row.sizeHint().width() - cancel->width_of_text();
    row.resize(with_import, 50);
    EXPECT_TRUE(wait_for([&] { return import->is_text_shown() && !cancel->is_text_shown(); }, 10));
    // One pixel less and the long text has to go. That frees enough space for the text of Cancel,
    // which must come back although its group is the first to be hidden.
    row.resize(with_import - 1, 50);
    EXPECT_TRUE(wait_for([&] { return !import->is_text_shown() && cancel->is_text_shown(); }, 10));
}
