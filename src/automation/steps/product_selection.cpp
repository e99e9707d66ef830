#include "automation/steps/product_selection.h"

#include "automation/product_market.h"
#include "automation/run_context.h"
#include "automation/steps/navigation.h"
#include "foundation/console.h"

#include <QRandomGenerator>

#include <algorithm>
#include <chrono>

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

struct Checkbox {
    Element element;
    QString key;
    bool selected = false;
};

/// Reads key and state of all given boxes at once: there are over a hundred, and the pages mark a ticked one in
/// several ways.
constexpr auto READ_CHECKBOXES = R"(
    const states = ['aria-checked', 'aria-selected', 'data-checked', 'data-selected', 'ng-reflect-model',
                    'ng-reflect-checked'];
    const hasTickedIcon = box => [...box.querySelectorAll('i.sci-icon')].some(icon => {
        const names = icon.getAttribute('class');
        return names.includes('sci-check') && !names.includes('sci-check-box-outline-blank');
    });
    const isTicked = box =>
        states.some(name => ['true', '1', 'checked', 'selected'].includes((box.getAttribute(name) || '').toLowerCase())) ||
        (box.hasAttribute('checked') && box.getAttribute('checked') !== 'false') ||
        [...box.classList].some(name => ['checked', 'selected', 'active', 'chosen'].includes(name.toLowerCase())) ||
        [...box.querySelectorAll("input[type='checkbox'], input[type='radio']")].some(input => input.checked) ||
        hasTickedIcon(box);
    return [...arguments].map(box => [(box.getAttribute('class') || '').split(' ')[0].trim(), isTicked(box)]);
)";

QList<Checkbox> read_checkboxes(RunContext& run, const Element& dialog) {
    const QList<Element> elements = dialog.find_elements(Locator::css(u"flowcheckbox[class*='-']"_s));
    const Json states = run.browser().read_with_script(QString::fromLatin1(READ_CHECKBOXES),
                                                       QList<webdriver::Argument>(elements.begin(), elements.end()));
    QList<Checkbox> boxes;
    for (qsizetype i = 0; i < elements.size(); ++i) {
        const Json& state = states.at(static_cast<std::size_t>(i));
        boxes.append({elements[i], json::to_text(state.at(0)), state.at(1).get<bool>()});
    }
    return boxes;
}

/// The boxes may come late and one by one. They are complete when nothing has changed for half a second.
QList<Checkbox> wait_for_checkboxes(RunContext& run, const Element& dialog) {
    using Clock = std::chrono::steady_clock;
    const auto is_same = [](const Checkbox& left, const Checkbox& right) {
        return left.key == right.key && left.selected == right.selected;
    };
    QList<Checkbox> boxes;
    Clock::time_point last_change;
    run.wait_for(u"The boxes of the product dialog"_s, [&] {
        const QList<Checkbox> found = read_checkboxes(run, dialog);
        if (found.isEmpty() || !std::ranges::equal(found, boxes, is_same)) {
            last_change = Clock::now();
            boxes = found;
            return false;
        }
        return Clock::now() - last_change >= std::chrono::milliseconds(500);
    });
    return boxes;
}

void pause_like_a_person(RunContext& run) { run.sleep(0.1 + QRandomGenerator::global()->bounded(0.2)); }

void print_lines(const QStringList& lines) {
    for (const QString& line : lines) console::print(line);
}

/// Clicks a box; a failure costs only this one.
bool click(RunContext& run, const Checkbox& box) {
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

QStringList selected_keys(const QList<Checkbox>& boxes) {
    QStringList keys;
    for (const Checkbox& box : boxes)
        if (box.selected) keys.append(box.key);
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
    void show_additions(const QList<Checkbox>& additions) const;
    void look(const QList<Checkbox>& boxes);
    QList<Checkbox> additions() const;
    QList<Checkbox> wrong_boxes() const;
    void correct();

    RunContext& run_;
    const Element dialog_;
    const bool edits_;  ///< a new design gets exactly what is wanted, an existing one keeps its other products
    const QStringList wanted_ = wanted_keys(*run_.job.template_data);
    QList<Checkbox> boxes_;
    bool marks_tell_ = false;  ///< whether what a box shows has anything to do with its being ticked
    QStringList ticked_;
};

void Selection::look(const QList<Checkbox>& boxes) {
    if (!boxes_.isEmpty() && selected_keys(boxes) != selected_keys(boxes_)) marks_tell_ = true;
    boxes_ = boxes;
}

void Selection::clear() {
    run_.click(Locator::id(u"select-none"_s), u"The product dialog's button that clears all products"_s);
    run_.sleep(0.5);
    look(read_checkboxes(run_, dialog_));
}

/// What is clicked at first. After the clearing no mark is asked: one that stayed means nothing.
QList<Checkbox> Selection::additions() const {
    const QStringList selected = selected_keys(boxes_);
    QList<Checkbox> additions;
    QStringList keys;
    for (const Checkbox& box : boxes_) {
        // Two boxes for the same product in the same market may be one: a second click would take the first one back.
        if (!wanted_.contains(box.key) || keys.contains(box.key) || (edits_ && selected.contains(box.key))) continue;
        additions.append(box);
        keys.append(box.key);
    }
    return additions;
}

QList<Checkbox> Selection::wrong_boxes() const {
    const QStringList selected = selected_keys(boxes_);
    QList<Checkbox> wrong;
    for (const Checkbox& box : boxes_)
        if (wanted_.contains(box.key) ? !selected.contains(box.key) : box.selected && !edits_) wrong.append(box);
    return wrong;
}

void Selection::show_additions(const QList<Checkbox>& additions) const {
    const QStringList selected = selected_keys(boxes_);
    print_lines(grouped_lines(wanted_, u"   -> Template wants "_s));
    print_lines(selected.isEmpty() ? QStringList{u"   -> None currently selected."_s}
                                   : grouped_lines(selected, u"   -> "_s));
    if (additions.isEmpty()) return;
    console::print(u" - [Details] Pending additions:"_s);
    QStringList keys;
    for (const Checkbox& box : additions) keys.append(box.key);
    print_lines(grouped_lines(keys, u"   -> "_s));
}

void Selection::tick() {
    look(wait_for_checkboxes(run_, dialog_));
    console::print(u" - [Page] Found %1 available product-market checkboxes on the page."_s.arg(boxes_.size()));
    if (edits_)
        marks_tell_ = !selected_keys(boxes_).isEmpty();
    else
        clear();

    const QList<Checkbox> additions = this->additions();
    if (edits_) show_additions(additions);
    QStringList clicked = edits_ ? selected_keys(boxes_) : QStringList();
    for (const Checkbox& box : additions)
        if (click(run_, box)) clicked.append(box.key);

    look(read_checkboxes(run_, dialog_));
    if (!wrong_boxes().isEmpty()) correct();
    ticked_ = marks_tell_ ? selected_keys(boxes_) : clicked;
}

/// One more click for what a first one did not reach. A mark that only comes late must not cost a product.
void Selection::correct() {
    look(wait_for_checkboxes(run_, dialog_));
    if (!marks_tell_) return;
    for (const Checkbox& box : wrong_boxes()) click(run_, box);
    look(wait_for_checkboxes(run_, dialog_));
}

QStringList Selection::offered() const {
    QStringList keys;
    for (const Checkbox& box : boxes_) keys.append(box.key);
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
    run.click(Locator::id(u"select-marketplace-button-original"_s), u"The button that opens the product dialog"_s,
              run.seconds_after_upload());
    const Element dialog = run.wait_visible(Locator::class_name(u"modal-body"_s), u"The product dialog"_s);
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
