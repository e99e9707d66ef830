#include "automation/run/run_context.h"
#include "automation/steps/page_messages.h"
#include "automation/steps/product_details.h"
#include "automation/steps/product_editor.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace steps {

void handle_fit_types(RunContext& run, const ProductSettings& product) {
    run.check_cancelled();
    const QStringList template_fit_types = product.fit_types.value_or(QStringList());
    const OrderedMap<QString> fit_map = ProductData::SELECTORS().value(product.product_id).fit_types;
    if (template_fit_types.isEmpty() || fit_map.empty()) {
        console::print(u"    - No fit types to select or selectors not found, skipping."_s);
        return;
    }
    run.attempt(u"Could not set the fit types of "_s + ProductData::title(product.product_id), [&] {
        // Find all boxes before the first click, so that nothing changes if one is missing.
        for (const auto& [name, selector] : fit_map)
            run.wait_present(Locator::css(selector), u"The checkbox for the fit type "_s + name);
        const OrderedMap<EditorBox> boxes = read_editor(run, product.product_id).fit_types;
        if (boxes.size() < fit_map.size()) throw std::runtime_error("A checkbox does not show whether it is selected.");
        for (const auto& [name, box] : boxes) {
            run.check_cancelled();
            const bool should_be_ticked = template_fit_types.contains(name);
            if (box.is_ticked == should_be_ticked) continue;
            begin_entry(run, {PageEntry::FitType, product.product_id, name});
            set_box(run, product.product_id, &EditorContent::fit_types, name, should_be_ticked);
            run.sleep(0.2);
        }
    });
}

}  // namespace steps
