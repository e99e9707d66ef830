#include "automation/steps/product_selection.h"

#include "automation/product_market.h"
#include "automation/run_context.h"
#include "automation/steps/navigation.h"
#include "automation/steps/product_dialog.h"
#include "foundation/console.h"

#include <QRandomGenerator>

#include <algorithm>

using namespace Qt::StringLiterals;
using steps::ProductBox;
using webdriver::Element;
using webdriver::Locator;

namespace {

void pause_like_a_person(RunContext& run) { run.sleep(0.1 + QRandomGenerator::global()->bounded(0.2)); }

void print_lines(const QStringList& lines) {
    for (const QString& line : lines) console::print(line);
}

/// Clicks a box; a failure costs only this one.
bool click(RunContext& run, const ProductBox& box) {
    run.check_cancelled();
    const ProductMarket target = ProductMarket::from_key(box.key);
    try {
        run.log.debug_edit(u"Selecting missing combination: %1 -> %2"_s.arg(target.product, target.market));
        run.click(box.element);
        pause_like_a_person(run);
        return true;
    } catch (const std::exception& error) {
        run.notice(error);
        run.log.debug_edit(
            u"Failed to select %1 (%2): %3"_s.arg(target.product, target.market, QString::fromUtf8(error.what())));
        return false;
    }
}

QStringList selected_keys(const QList<ProductBox>& boxes) {
    QStringList keys;
    for (const ProductBox& box : boxes)
        if (box.is_ticked) keys.append(box.key);
    return keys;
}

/// The dialog while the template's products are ticked in it.
class Selection {
public:
    Selection(RunContext& run, const Element& dialog) : run_(run), dialog_(dialog), edits_(run.job.is_edit_mode()) {}

    void tick();

    QStringList wanted() const { return wanted_; }
    QStringList offered() const;
    QStringList ticked() const { return ticked_; }

private:
    void clear();
    void show_additions(const QList<ProductBox>& additions) const;
    void look(const QList<ProductBox>& boxes);
    QList<ProductBox> additions() const;
    QList<ProductBox> wrong_boxes() const;
    void correct();

    RunContext& run_;
    const Element dialog_;
    const bool edits_;  ///< a new design gets exactly what is wanted, an existing one keeps its other products
    const QStringList wanted_ = wanted_keys(*run_.job.template_data);
    QList<ProductBox> boxes_;
    bool marks_tell_ = false;  ///< whether what a box shows has anything to do with its being ticked
    QStringList ticked_;
};

void Selection::look(const QList<ProductBox>& boxes) {
    if (!boxes_.isEmpty() && selected_keys(boxes) != selected_keys(boxes_)) marks_tell_ = true;
    boxes_ = boxes;
}

void Selection::clear() {
    run_.click(Locator::id(u"select-none"_s), u"The product dialog's button that clears all products"_s);
    run_.sleep(0.5);
    look(steps::read_product_boxes(run_, dialog_));
}

/// What is clicked at first. After the clearing no mark is asked: one that stayed means nothing.
QList<ProductBox> Selection::additions() const {
    const QStringList selected = selected_keys(boxes_);
    QList<ProductBox> additions;
    QStringList keys;
    for (const ProductBox& box : boxes_) {
        // Two boxes for the same product in the same market may be one: a second click would take the first one back.
        if (!wanted_.contains(box.key) || keys.contains(box.key) || (edits_ && selected.contains(box.key))) continue;
        additions.append(box);
        keys.append(box.key);
    }
    return additions;
}

QList<ProductBox> Selection::wrong_boxes() const {
    const QStringList selected = selected_keys(boxes_);
    QList<ProductBox> wrong;
    for (const ProductBox& box : boxes_)
        if (wanted_.contains(box.key) ? !selected.contains(box.key) : box.is_ticked && !edits_) wrong.append(box);
    return wrong;
}

void Selection::show_additions(const QList<ProductBox>& additions) const {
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

void Selection::tick() {
    look(steps::wait_for_product_boxes(run_, dialog_));
    console::print(u" - [Page] Found %1 available product-market checkboxes on the page."_s.arg(boxes_.size()));
    if (edits_)
        marks_tell_ = !selected_keys(boxes_).isEmpty();
    else
        clear();

    const QList<ProductBox> additions = this->additions();
    if (edits_) show_additions(additions);
    QStringList clicked = edits_ ? selected_keys(boxes_) : QStringList();
    for (const ProductBox& box : additions)
        if (click(run_, box)) clicked.append(box.key);

    look(steps::read_product_boxes(run_, dialog_));
    if (!wrong_boxes().isEmpty()) correct();
    ticked_ = marks_tell_ ? selected_keys(boxes_) : clicked;
}

/// One more click for what a first one did not reach. A mark that only comes late must not cost a product.
void Selection::correct() {
    look(steps::wait_for_product_boxes(run_, dialog_));
    if (!marks_tell_) return;
    for (const ProductBox& box : wrong_boxes()) click(run_, box);
    look(steps::wait_for_product_boxes(run_, dialog_));
}

QStringList Selection::offered() const {
    QStringList keys;
    for (const ProductBox& box : boxes_) keys.append(box.key);
    return keys;
}

Json to_texts(const QStringList& keys) {
    Json texts = Json::array();
    for (const QString& key : keys) texts.push_back(json::from_text(ProductMarket::from_key(key).text()));
    return texts;
}

void report_unselected(RunContext& run, const Selection& selection) {
    QStringList missing;
    QStringList failed;
    for (const QString& key : selection.wanted()) {
        if (!selection.offered().contains(key))
            missing.append(key);
        else if (!selection.ticked().contains(key))
            failed.append(key);
    }
    if (missing.isEmpty() && failed.isEmpty()) return;
    missing.sort();
    run.log.warn(u"These products were not selected: "_s + grouped_lines(missing + failed, {}).join(u"; "_s),
                 u"Some products were not selected"_s, {{"missing", to_texts(missing)}, {"failed", to_texts(failed)}});
}

/// A design without its products is not what was asked for, nor is one with others that go online.
void require_selection(const RunContext& run, const Selection& selection) {
    const QStringList wanted = selection.wanted();
    const QStringList ticked = selection.ticked();
    const auto is_ticked = [&ticked](const QString& key) { return ticked.contains(key); };
    if (!wanted.isEmpty() && std::ranges::none_of(wanted, is_ticked))
        throw RunFailedError(u"None of the template's products could be selected."_s);
    if (run.job.is_edit_mode() || !run.job.publishes()) return;
    QStringList others;
    for (const QString& key : ticked)
        if (!wanted.contains(key)) others.append(ProductMarket::from_key(key).text());
    if (!others.isEmpty())
        throw RunFailedError(u"The marketplace kept products that the template doesn't have: "_s +
                             others.join(u", "_s));
}

}  // namespace

namespace steps {

OrderedMap<QStringList> select_products(RunContext& run, DesignPage& page) {
    run.log.emit_progress(80, u"Selecting available products..."_s,
                          {{"step", "product_selection"}, {"template", true}});
    run.log.debug_edit(u"Opening product selection modal to apply template data."_s);
    const Element dialog = open_product_dialog(run);
    page.keep();
    page.check();
    run.sleep(0.3);
    console::print(u"\n--- Starting Smart Product Selection (%1) ---"_s.arg(run.job.is_edit_mode() ? u"Edit Mode"_s
                                                                                                   : u"Standard"_s));
    Selection selection(run, dialog);
    selection.tick();
    report_unselected(run, selection);
    require_selection(run, selection);
    run.click(Locator::css(u"div.modal-footer button.btn-primary"_s), u"The product dialog's confirm button"_s,
              run.seconds_after_upload());

    OrderedMap<QStringList> markets;
    for (const QString& key : selection.ticked()) {
        const ProductMarket target = ProductMarket::from_key(key);
        markets.set(target.product, markets.value(target.product) + QStringList{target.market});
    }
    return markets;
}

}  // namespace steps
