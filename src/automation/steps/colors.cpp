#include "automation/run/run_context.h"
#include "automation/steps/page_messages.h"
#include "automation/steps/product_details.h"
#include "automation/steps/product_editor.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace {

void report_missing(const RunContext& run, const ProductSettings& product, const OrderedMap<steps::EditorBox>& boxes) {
    QStringList missing;
    for (const QString& color : *product.colors)
        if (!boxes.contains(color)) missing.append(color);
    if (!missing.isEmpty())
        run.log.warn(u"The marketplace does not offer these colors for %1: %2"_s.arg(
            ProductData::title(product.product_id), missing.join(u", "_s)));
}

}  // namespace

namespace steps {

void handle_colors(RunContext& run, const ProductSettings& product) {
    run.check_cancelled();
    const QStringList template_colors = product.colors.value_or(QStringList());
    if (template_colors.isEmpty()) {
        console::print(u" - [%1] No colors to select in template, skipping."_s.arg(product.product_id));
        return;
    }
    const QString title = ProductData::title(product.product_id);
    run.attempt(u"Could not set the colors of "_s + title, [&] {
        run.sleep(0.5);
        run.wait_visible(Locator::css(u"dimension-editor"_s), u"The product's editor"_s);
        const OrderedMap<EditorBox> boxes = read_editor(run, product.product_id).colors;
        report_missing(run, product, boxes);
        // If the page offers none of the template's colors, keep the selected ones: a product without colors can't be
        // bought.
        if (std::ranges::none_of(template_colors, [&boxes](const QString& color) { return boxes.contains(color); }))
            return;
        for (const auto& [color, box] : boxes) {
            run.check_cancelled();
            const bool should_be_ticked = template_colors.contains(color);
            if (box.is_ticked == should_be_ticked) continue;
            console::print(
                u" - [Action] %1 '%2'..."_s.arg(should_be_ticked ? u"Selecting"_s : u"Deselecting"_s, color));
            begin_entry(run, {PageEntry::Color, product.product_id, color});
            run.attempt(u"Could not click the color %1 of %2"_s.arg(color, title), [&, &name = color] {
                set_box(run, product.product_id, &EditorContent::colors, name, should_be_ticked);
                run.sleep(0.05);
            });
        }
    });
}

}  // namespace steps
