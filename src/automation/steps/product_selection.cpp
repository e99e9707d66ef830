#include "automation/steps/product_selection.h"

#include "automation/product_market.h"
#include "automation/run_context.h"
#include "foundation/console.h"

#include <QRandomGenerator>

#include <algorithm>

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
    const isTicked = box =>
        states.some(name => ['true', '1', 'checked', 'selected'].includes((box.getAttribute(name) || '').toLowerCase())) ||
        (box.hasAttribute('checked') && box.getAttribute('checked') !== 'false') ||
        [...box.classList].some(name => ['checked', 'selected', 'active', 'chosen'].includes(name.toLowerCase())) ||
        [...box.querySelectorAll("input[type='checkbox'], input[type='radio']")].some(input => input.checked);
    return [...arguments].map(box => [(box.getAttribute('class') || '').split(' ')[0].trim(), isTicked(box)]);
)";

QList<Checkbox> read_checkboxes(RunContext& run, const QList<Element>& elements) {
    const Json states = run.browser().execute_script(QString::fromLatin1(READ_CHECKBOXES),
                                                     QList<webdriver::Argument>(elements.begin(), elements.end()));
    QList<Checkbox> boxes;
    for (qsizetype i = 0; i < elements.size(); ++i) {
        const Json& state = states.at(static_cast<std::size_t>(i));
        boxes.append({elements[i], json::to_text(state.at(0)), state.at(1).get<bool>()});
    }
    return boxes;
}

QList<Checkbox> find_checkboxes(RunContext& run, const Element& dialog) {
    const QList<Element> elements = dialog.find_elements(Locator::css(u"flowcheckbox[class*='-']"_s));
    console::print(u" - [Page] Found %1 available product-market checkboxes on the page."_s.arg(elements.size()));
    return read_checkboxes(run, elements);
}

void pause_like_a_person(RunContext& run) { run.sleep(0.1 + QRandomGenerator::global()->bounded(0.2)); }

void print_lines(const QStringList& lines) {
    for (const QString& line : lines) console::print(line);
}

bool is_confirmed(RunContext& run, const Checkbox& box) {
    const ProductMarket target = ProductMarket::from_key(box.key);
    const bool selected = read_checkboxes(run, {box.element}).first().selected;
    run.log.debug_edit(
        selected ? u"Confirmed selection for %1 (%2)."_s.arg(target.product, target.market)
                 : u"Checkbox for %1 (%2) still appears unselected after click."_s.arg(target.product, target.market));
    return selected;
}

/// Clicks a box; a failure costs only this one. An edit also looks whether it is ticked then.
bool click(RunContext& run, const Checkbox& box) {
    const ProductMarket target = ProductMarket::from_key(box.key);
    try {
        run.log.debug_edit(u"Selecting missing combination: %1 -> %2"_s.arg(target.product, target.market));
        run.click(box.element);
        pause_like_a_person(run);
        return !run.job.is_edit_mode() || is_confirmed(run, box);
    } catch (const std::exception& error) {
        run.notice(error);
        run.log.debug_edit(
            u"Failed to select %1 (%2): %3"_s.arg(target.product, target.market, QString::fromUtf8(error.what())));
        return false;
    }
}

/// Gives the keys of the boxes that could not be ticked.
QStringList tick_exactly(RunContext& run, const Element& dialog, const QStringList& wanted, QList<Checkbox>& boxes) {
    run.click(Locator::id(u"select-none"_s), u"The product dialog's button that clears all products"_s);
    run.sleep(0.5);
    boxes = find_checkboxes(run, dialog);
    QStringList failed;
    for (const Checkbox& box : boxes) {
        run.check_cancelled();
        if (wanted.contains(box.key) && !click(run, box)) failed.append(box.key);
    }
    return failed;
}

QStringList add_missing(RunContext& run, const Element& dialog, const QStringList& wanted, QList<Checkbox>& boxes) {
    print_lines(grouped_lines(wanted, u"   -> Template wants "_s));
    boxes = find_checkboxes(run, dialog);

    QStringList selected;
    for (const Checkbox& box : boxes)
        if (box.selected) selected.append(box.key);
    OrderedMap<Checkbox> additions;  // a box that the page shows twice is clicked once
    for (const Checkbox& box : boxes)
        if (wanted.contains(box.key) && !selected.contains(box.key)) additions.set(box.key, box);
    if (selected.isEmpty())
        console::print(u"   -> None currently selected."_s);
    else
        print_lines(grouped_lines(selected, u"   -> "_s));
    if (additions.empty()) return {};

    console::print(u" - [Details] Pending additions:"_s);
    print_lines(grouped_lines(additions.keys(), u"   -> "_s));
    QStringList failed;
    for (const auto& [key, box] : additions) {
        run.check_cancelled();
        if (!click(run, box)) failed.append(key);
    }
    return failed;
}

Json to_texts(const QStringList& keys) {
    Json texts = Json::array();
    for (const QString& key : keys) texts.push_back(json::from_text(ProductMarket::from_key(key).text()));
    return texts;
}

void report_unselected(RunContext& run, QStringList missing, const QStringList& failed) {
    if (missing.isEmpty() && failed.isEmpty()) return;
    if (!missing.isEmpty()) {
        missing.sort();
        console::print(
            u" - [Warning] The following %1 products from your template were NOT found and were skipped:"_s.arg(
                missing.size()));
        for (const QString& key : missing) console::print(u"   -> "_s + ProductMarket::from_key(key).text());
    }
    run.log.log(u"WARNING"_s, u"Some products were not selected"_s,
                {{"missing", to_texts(missing)}, {"failed", to_texts(failed)}});
}

}  // namespace

namespace steps {

QSet<QString> select_products(RunContext& run) {
    const bool edits = run.job.is_edit_mode();
    run.log.emit_progress(80, u"Selecting available products..."_s,
                          {{"step", "product_selection"}, {"template", true}});
    run.log.debug_edit(u"Opening product selection modal to apply template data."_s);
    run.click(Locator::id(u"select-marketplace-button-original"_s), u"The button that opens the product dialog"_s);
    const Element dialog = run.wait_visible(Locator::class_name(u"modal-body"_s), u"The product dialog"_s);
    run.sleep(0.3);
    console::print(u"\n--- Starting Smart Product Selection (%1) ---"_s.arg(edits ? u"Edit Mode"_s : u"Standard"_s));

    const QStringList wanted = wanted_keys(*run.job.template_data);
    QList<Checkbox> boxes;
    const QStringList failed =
        edits ? add_missing(run, dialog, wanted, boxes) : tick_exactly(run, dialog, wanted, boxes);

    QSet<QString> found_products;
    QStringList missing = wanted;
    for (const Checkbox& box : boxes) {
        missing.removeAll(box.key);
        const QString product = box.key.section(u'-', 0, 0);
        found_products.insert(product);
        const bool is_ticked = box.selected || (wanted.contains(box.key) && !failed.contains(box.key));
        if (is_ticked) run.chosen_products.insert(product);
    }
    report_unselected(run, missing, failed);

    run.click(Locator::css(u"div.modal-footer button.btn-primary"_s), u"The product dialog's confirm button"_s);
    return found_products;
}

}  // namespace steps
