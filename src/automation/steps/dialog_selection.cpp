#include "automation/steps/dialog_selection.h"

#include "automation/design/product_market.h"
#include "automation/run/run_context.h"
#include "automation/steps/page_messages.h"
#include "automation/steps/product_editor.h"
#include "foundation/console.h"

#include <QRandomGenerator>

#include <algorithm>
#include <chrono>

using namespace Qt::StringLiterals;
using steps::ProductBox;
using webdriver::Element;
using webdriver::Locator;

namespace {

void pause_like_a_user(RunContext& run) { run.sleep(0.1 + QRandomGenerator::global()->bounded(0.2)); }

void print_lines(const QStringList& lines) {
    for (const QString& line : lines) console::print(line);
}

QStringList keys_of(const QList<ProductBox>& boxes, bool are_ticked) {
    QStringList keys;
    for (const ProductBox& box : boxes)
        if (box.is_ticked == are_ticked) keys.append(box.key);
    return keys;
}

QStringList selected_keys(const QList<ProductBox>& boxes) { return keys_of(boxes, true); }

}  // namespace

namespace steps {

DialogSelection::DialogSelection(RunContext& run)
    : run_(run), edits_(run.job.is_edit_mode()), template_keys_(template_market_keys(*run.job.template_data)) {}

void DialogSelection::update_boxes(const QList<ProductBox>& boxes) {
    if (!boxes_.isEmpty() && selected_keys(boxes) != selected_keys(boxes_)) is_checked_state_reliable_ = true;
    boxes_ = boxes;
}

void DialogSelection::clear() {
    run_.click(Locator::id(u"select-none"_s), u"The product dialog's button that clears all products"_s);
    run_.sleep(0.5);
    update_boxes(read_product_boxes(run_, *dialog_));
}

/// Returns the template's boxes that aren't disabled. For an edit, leaves out those that are or may be ticked. For a
/// new design, includes those that look ticked: clear() has unticked them, but some dialogs don't show that.
QList<ProductBox> DialogSelection::boxes_to_tick() const {
    const QStringList keys_to_keep = selected_keys(boxes_) + possibly_ticked_;
    QList<ProductBox> boxes_to_tick;
    for (const ProductBox& box : boxes_)
        if (template_keys_.contains(box.key) && box.is_offered && !(edits_ && keys_to_keep.contains(box.key)))
            boxes_to_tick.append(box);
    return boxes_to_tick;
}

bool DialogSelection::must_remove(const ProductBox& box) const {
    const auto [product, market] = ProductMarket::from_key(box.key);
    return box.is_ticked && run_.plan.market_action(product, market) == DesignPlan::Action::Remove;
}

QList<ProductBox> DialogSelection::wrong_boxes() const {
    const QStringList keys_to_keep = selected_keys(boxes_) + possibly_ticked_;
    const auto is_wrong = [&](const ProductBox& box) {
        return must_remove(box) || (template_keys_.contains(box.key) && !keys_to_keep.contains(box.key));
    };
    QList<ProductBox> wrong;
    for (const ProductBox& box : boxes_)
        if (box.is_offered && is_wrong(box)) wrong.append(box);
    return wrong;
}

/// Clicks all boxes that `find` returns, and returns their keys, except those whose click has failed.
QStringList DialogSelection::click_all(Boxes find) {
    QStringList keys;
    for (const ProductBox& box : (this->*find)()) keys.append(box.key);
    // Two elements may represent the same box, and clicking both would untick it again.
    keys.removeDuplicates();
    keys.removeIf([&](const QString& key) { return !click(key, find); });
    return keys;
}

/// Clicks the box with this key if `find` still returns it. Returns false if the click fails, so that the other boxes
/// can still be clicked. Throws only errors that end the run. Reads the boxes before each attempt, since the page may
/// re-render them after any click.
bool DialogSelection::click(const QString& key, Boxes find) {
    constexpr int CLICK_TIMEOUT = 5;
    run_.check_cancelled();
    const ProductMarket target = ProductMarket::from_key(key);
    const bool removes = run_.plan.market_action(target.product, target.market) == DesignPlan::Action::Remove;
    try {
        run_.log.debug_edit((removes ? u"Removing extra combination: "_s : u"Selecting missing combination: "_s) +
                            target.product + u" -> "_s + target.market);
        const auto click_box = [&] {
            update_boxes(read_product_boxes(run_, *dialog_));
            const QList<ProductBox> boxes = (this->*find)();
            const auto box = std::ranges::find(boxes, key, &ProductBox::key);
            if (box != boxes.end()) run_.click(box->element);
            return true;
        };
        begin_entry(run_, {PageEntry::Country, target.product, target.market});
        run_.wait_for(u"The checkbox for "_s + target.text(), click_box, CLICK_TIMEOUT);
        pause_like_a_user(run_);
        return true;
    } catch (const std::exception& error) {
        run_.rethrow_if_fatal(error);
        run_.log.debug_edit((removes ? u"Failed to remove "_s : u"Failed to select "_s) +
                            u"%1 (%2): %3"_s.arg(target.product, target.market, QString::fromUtf8(error.what())));
        return false;
    }
}

void DialogSelection::show_boxes_to_tick(const QList<ProductBox>& boxes_to_tick) const {
    const QStringList selected = selected_keys(boxes_);
    print_lines(grouped_lines(template_keys_, u"   -> Template wants "_s));
    print_lines(selected.isEmpty() ? QStringList{u"   -> None currently selected."_s}
                                   : grouped_lines(selected, u"   -> "_s));
    if (boxes_to_tick.isEmpty()) return;
    console::print(u" - [Details] Pending additions:"_s);
    QStringList keys;
    for (const ProductBox& box : boxes_to_tick) keys.append(box.key);
    print_lines(grouped_lines(keys, u"   -> "_s));
}

/// Prints which of the clicked boxes (`added`) are ticked now. `before` contains the keys that were ticked already.
void DialogSelection::print_result(const QStringList& before, QStringList added) const {
    added.removeIf([selected = selected_keys(boxes_)](const QString& key) { return !selected.contains(key); });
    for (const QString& key : std::as_const(added)) {
        const auto [product, market] = ProductMarket::from_key(key);
        run_.log.debug_edit(u"Confirmed selection for %1 (%2)."_s.arg(product, market));
    }
    const auto count = [this](const QStringList& keys) {
        return std::ranges::count_if(template_keys_, [&keys](const QString& key) { return keys.contains(key); });
    };
    const auto missing = template_keys_.size() - count(keys_of(boxes_, true) + keys_of(boxes_, false));
    run_.log.debug_edit(
        u"Product selection completed. Newly selected: %1, already matching: %2, missing: %3"_s.arg(added.size())
            .arg(count(before))
            .arg(missing));
}

void DialogSelection::tick(const Element& dialog) {
    dialog_ = dialog;
    update_boxes(wait_for_product_boxes(run_, dialog));
    console::print(u" - [Page] Found %1 available product-market checkboxes on the page."_s.arg(boxes_.size()));
    if (edits_)
        record_design();
    else
        clear();

    if (edits_) show_boxes_to_tick(boxes_to_tick());
    const QStringList before = edits_ ? selected_keys(boxes_) + possibly_ticked_ : QStringList();
    const QStringList added = click_all(&DialogSelection::boxes_to_tick);
    const QStringList clicked = before + added;

    update_boxes(read_product_boxes(run_, dialog));
    print_result(before, added);
    if (!wrong_boxes().isEmpty()) fix_wrong_boxes();
    ticked_ = is_checked_state_reliable_ ? selected_keys(boxes_) : clicked;
    run_.plan.record_ticked(markets_by_product(selected_keys(boxes_)));
    ticked_.removeIf([this](const QString& key) {
        const auto [product, market] = ProductMarket::from_key(key);
        return run_.plan.appeared_late(product, market);
    });
}

void DialogSelection::record_design() {
    if (selected_keys(boxes_).isEmpty()) wait_for_design();
    is_checked_state_reliable_ = !selected_keys(boxes_).isEmpty();
    run_.plan.record_products(markets_by_product(selected_keys(boxes_)), markets_by_product(keys_of(boxes_, false)));
}

/// Waits for the dialog to show the design's products, which some pages load only after the dialog has opened.
void DialogSelection::wait_for_design() {
    constexpr int LOAD_TIMEOUT = 8;
    constexpr std::chrono::seconds FOLLOW_UP_DELAY{2};
    const auto is_any_ticked = [this] { return !selected_keys(read_product_boxes(run_, *dialog_)).isEmpty(); };
    run_.attempt_quietly(u"The page shows no products of the design"_s,
                         [&] { run_.wait_for(u"The design's products"_s, is_any_ticked, LOAD_TIMEOUT); });
    // Read the edit buttons, which exist for each selected product, before the boxes. In the reverse order, a product
    // that loads in between would have a button but no ticked box. The run would then wrongly conclude that the dialog
    // doesn't show ticks.
    const QStringList shown = edit_buttons(run_).keys();
    boxes_ = wait_for_product_boxes(run_, *dialog_);
    if (!selected_keys(boxes_).isEmpty()) {
        run_.sleep_unscaled(FOLLOW_UP_DELAY);  // more products may appear a moment later
        boxes_ = wait_for_product_boxes(run_, *dialog_);
    } else {
        find_hidden_selection(shown);
    }
}

/// Finds boxes that look unticked but may be ticked. Clicking such a box could untick it, and so remove the product
/// from a market.
void DialogSelection::find_hidden_selection(const QStringList& shown_products) {
    for (const ProductBox& box : std::as_const(boxes_)) {
        const auto [product, market] = ProductMarket::from_key(box.key);
        if (shown_products.contains(product) && run_.plan.may_be_ticked(product, market))
            possibly_ticked_.append(box.key);
    }
}

/// Clicks boxes that still have the wrong state, but only if the dialog shows their state reliably. First waits until
/// the boxes stop changing: clicking a ticked box that doesn't show its tick yet would untick it.
void DialogSelection::fix_wrong_boxes() {
    update_boxes(wait_for_product_boxes(run_, *dialog_));
    if (!is_checked_state_reliable_) return;
    click_all(&DialogSelection::wrong_boxes);
    update_boxes(wait_for_product_boxes(run_, *dialog_));
}

bool DialogSelection::remove_additions(const Element& dialog) {
    dialog_ = dialog;
    boxes_ = wait_for_product_boxes(run_, dialog);
    const bool is_any_ticked = std::ranges::any_of(boxes_, [this](const ProductBox& box) { return must_remove(box); });
    if (is_any_ticked) fix_wrong_boxes();
    if (is_checked_state_reliable_) ticked_ = selected_keys(boxes_);
    return is_any_ticked;
}

bool DialogSelection::has_box(const QString& key) const {
    return std::ranges::find(boxes_, key, &ProductBox::key) != boxes_.end();
}

QStringList DialogSelection::offered() const {
    QStringList keys;
    for (const ProductBox& box : boxes_)
        if (box.is_offered || box.is_ticked) keys.append(box.key);
    return keys;
}

}  // namespace steps
