#include "automation/run_context.h"
#include "automation/steps/product_details.h"
#include "automation/steps/product_editor.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace steps {

void handle_fit_types(RunContext& run, const ProductSettings& product) {
    run.check_cancelled();
    const QStringList wanted = product.fit_types.value_or(QStringList());
    const OrderedMap<QString> fit_map = ProductData::SELECTORS().value(product.product_id).fit_types;
    if (wanted.isEmpty() || fit_map.empty()) {
        console::print(u"    - No fit types to select or selectors not found, skipping."_s);
        return;
    }
    run.attempt(u"Could not set the fit types of "_s + product.product_id, [&] {
        // All boxes are located before the first click: when one is missing, nothing is changed.
        for (const auto& [name, selector] : fit_map)
            run.wait_present(Locator::css(selector), u"The box for the fit type "_s + name);
        const OrderedMap<EditorBox> boxes = read_editor(run, product.product_id).fit_types;
        if (boxes.size() < fit_map.size()) throw std::runtime_error("A box does not show whether it is ticked.");
        for (const auto& [name, box] : boxes) {
            if (!box.ticked) continue;
            run.click(box.element);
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
