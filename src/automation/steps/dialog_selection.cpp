#include "automation/steps/dialog_selection.h"

#include "automation/design/product_market.h"
#include "automation/run/run_context.h"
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

void pause_like_a_person(RunContext& run) { run.sleep(0.1 + QRandomGenerator::global()->bounded(0.2)); }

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
    : run_(run), edits_(run.job.is_edit_mode()), wanted_(wanted_keys(*run.job.template_data)) {}

void DialogSelection::look(const QList<ProductBox>& boxes) {
    if (!boxes_.isEmpty() && selected_keys(boxes) != selected_keys(boxes_)) marks_tell_ = true;
    boxes_ = boxes;
}

void DialogSelection::clear() {
    run_.click(Locator::id(u"select-none"_s), u"The product dialog's button that clears all products"_s);
    run_.sleep(0.5);
    look(read_product_boxes(run_, *dialog_));
}

/// What is clicked at first. After the clearing no mark is asked: one that stayed means nothing.
QList<ProductBox> DialogSelection::additions() const {
    const QStringList left_alone = selected_keys(boxes_) + unmarked_;
    QList<ProductBox> additions;
    for (const ProductBox& box : boxes_)
        if (wanted_.contains(box.key) && box.is_offered && !(edits_ && left_alone.contains(box.key)))
            additions.append(box);
    return additions;
}

bool DialogSelection::is_unwanted(const ProductBox& box) const {
    const auto [product, market] = ProductMarket::from_key(box.key);
    return box.is_ticked && run_.plan.market(product, market) == DesignPlan::Step::TakeOut;
}

QList<ProductBox> DialogSelection::wrong_boxes() const {
    const QStringList left_alone = selected_keys(boxes_) + unmarked_;
    const auto is_wrong = [&](const ProductBox& box) {
        return is_unwanted(box) || (wanted_.contains(box.key) && !left_alone.contains(box.key));
    };
    QList<ProductBox> wrong;
    for (const ProductBox& box : boxes_)
        if (box.is_offered && is_wrong(box)) wrong.append(box);
    return wrong;
}

/// Gives the keys of those that were clicked.
QStringList DialogSelection::click_all(Boxes find) {
    QStringList keys;
    for (const ProductBox& box : (this->*find)()) keys.append(box.key);
    // Two boxes for the same product in the same market may be one: a second click would take the first one back.
    keys.removeDuplicates();
    keys.removeIf([&](const QString& key) { return !click(key, find); });
    return keys;
}

/// A failure costs only this box. The page may have drawn it anew since the last click, or be about to.
bool DialogSelection::click(const QString& key, Boxes find) {
    constexpr int SECONDS_TO_CLICK = 5;
    run_.check_cancelled();
    const ProductMarket target = ProductMarket::from_key(key);
    try {
        run_.log.debug_edit(u"Selecting missing combination: %1 -> %2"_s.arg(target.product, target.market));
        const auto click_box = [&] {
            look(read_product_boxes(run_, *dialog_));
            const QList<ProductBox> boxes = (this->*find)();
            const auto box = std::ranges::find(boxes, key, &ProductBox::key);
            if (box != boxes.end()) run_.click(box->element);
            return true;
        };
        run_.wait_for(u"The box for "_s + target.text(), click_box, SECONDS_TO_CLICK);
        pause_like_a_person(run_);
        return true;
    } catch (const std::exception& error) {
        run_.notice(error);
        run_.log.debug_edit(
            u"Failed to select %1 (%2): %3"_s.arg(target.product, target.market, QString::fromUtf8(error.what())));
        return false;
    }
}

void DialogSelection::show_additions(const QList<ProductBox>& additions) const {
    const QStringList selected = selected_keys(boxes_);
    print_lines(grouped_lines(wanted_, u"   -> Template wants "_s));
    print_lines(selected.isEmpty() ? QStringList{u"   -> None currently selected."_s}
                                   : grouped_lines(selected, u"   -> "_s));
    if (additions.isEmpty()) return;
    console::print(u" - [Details] Pending additions:"_s);
    QStringList keys;
    for (const ProductBox& box : additions) keys.append(box.key);
    print_lines(grouped_lines(keys, u"   -> "_s));
}

void DialogSelection::tick(const Element& dialog) {
    dialog_ = dialog;
    look(wait_for_product_boxes(run_, dialog));
    console::print(u" - [Page] Found %1 available product-market checkboxes on the page."_s.arg(boxes_.size()));
    if (edits_)
        see_design();
    else
        clear();

    if (edits_) show_additions(additions());
    QStringList clicked = edits_ ? selected_keys(boxes_) + unmarked_ : QStringList();
    clicked += click_all(&DialogSelection::additions);

    look(read_product_boxes(run_, dialog));
    if (!wrong_boxes().isEmpty()) correct();
    ticked_ = marks_tell_ ? selected_keys(boxes_) : clicked;
    run_.plan.see_ticked(markets_by_product(selected_keys(boxes_)));
    ticked_.removeIf([this](const QString& key) {
        const auto [product, market] = ProductMarket::from_key(key);
        return run_.plan.came_late(product, market);
    });
}

void DialogSelection::see_design() {
    if (selected_keys(boxes_).isEmpty()) wait_for_design();
    marks_tell_ = !selected_keys(boxes_).isEmpty();
    run_.plan.see_products(markets_by_product(selected_keys(boxes_)), markets_by_product(keys_of(boxes_, false)));
}

/// A page may draw its dialog first and ask for the design's products then.
void DialogSelection::wait_for_design() {
    constexpr int SECONDS_TO_COME = 8;
    constexpr std::chrono::seconds TIME_TO_FOLLOW{2};
    const auto is_any_ticked = [this] { return !selected_keys(read_product_boxes(run_, *dialog_)).isEmpty(); };
    run_.attempt_quietly(u"The page shows no products of the design"_s,
                         [&] { run_.wait_for(u"The design's products"_s, is_any_ticked, SECONDS_TO_COME); });
    const QStringList shown = edit_buttons(run_).keys();  // before the last look at the boxes: both may come just now
    boxes_ = wait_for_product_boxes(run_, *dialog_);
    if (!selected_keys(boxes_).isEmpty()) {
        run_.wait_out(TIME_TO_FOLLOW);  // others may come a moment later
        boxes_ = wait_for_product_boxes(run_, *dialog_);
    } else {
        find_unmarked(shown);
    }
}

/// A dialog that never shows what is ticked: a click would take out what the design has.
void DialogSelection::find_unmarked(const QStringList& shown_products) {
    for (const ProductBox& box : std::as_const(boxes_)) {
        const auto [product, market] = ProductMarket::from_key(box.key);
        if (shown_products.contains(product) && run_.plan.may_be_ticked(product, market)) unmarked_.append(box.key);
    }
}

/// One more click for what a first one did not reach. A mark that only comes late must not cost a product.
void DialogSelection::correct() {
    look(wait_for_product_boxes(run_, *dialog_));
    if (!marks_tell_) return;
    click_all(&DialogSelection::wrong_boxes);
    look(wait_for_product_boxes(run_, *dialog_));
}

bool DialogSelection::take_out_additions(const Element& dialog) {
    dialog_ = dialog;
    boxes_ = wait_for_product_boxes(run_, dialog);
    const bool is_any_ticked = std::ranges::any_of(boxes_, [this](const ProductBox& box) { return is_unwanted(box); });
    if (is_any_ticked) correct();
    if (marks_tell_) ticked_ = selected_keys(boxes_);
    return is_any_ticked;
}

QStringList DialogSelection::offered() const {
    QStringList keys;
    for (const ProductBox& box : boxes_)
        if (box.is_offered || box.is_ticked) keys.append(box.key);
    return keys;
}

}  // namespace steps
