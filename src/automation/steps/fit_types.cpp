#include "automation/run_context.h"
#include "automation/steps/product_details.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

bool is_ticked(const Element& checkbox) {
    const Element icon = checkbox.find_element(Locator::css(u"i.sci-icon"_s));
    return !icon.attribute(u"class"_s).value_or(QString()).contains(u"sci-check-box-outline-blank");
}

}  // namespace

namespace steps {

void handle_fit_types(RunContext& run, const ProductSettings& product) {
    run.check_cancelled();
    const QStringList wanted = product.fit_types.value_or(QStringList());
    const OrderedMap<QString> fit_map = ProductData::SELECTORS().value(product.product_id).fit_types;
    if (wanted.isEmpty() || fit_map.empty()) {
        console::print(u"    - No fit types to select or selectors not found, skipping."_s);
        return;
    }
    run.attempt(u"      - WARNING: Could not set fit types. Error: "_s, [&] {
        // All boxes are located before the first click: when one is missing, nothing is changed.
        QList<Element> checkboxes;
        for (const auto& [name, selector] : fit_map)
            checkboxes.append(run.wait_present(Locator::css(selector), u"The box for the fit type "_s + name));
        for (const Element& checkbox : checkboxes) {
            if (!is_ticked(checkbox)) continue;
            run.click(checkbox);
            run.sleep(0.2);
        }
        for (const QString& name : wanted) {
            run.check_cancelled();
            const QString selector = fit_map.value(name);
            if (selector.isEmpty()) continue;
            run.click(Locator::css(selector), u"The box for the fit type "_s + name);
            run.sleep(0.1);
        }
    });
}

}  // namespace steps
