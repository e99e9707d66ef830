#include "automation/run_context.h"
#include "automation/steps/product_details.h"
#include "catalog/product_data.h"
#include "foundation/console.h"

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

/// The field is left at once: what somebody types elsewhere meanwhile must not end up in it.
void type_price(RunContext& run, const Locator& field, const QString& market, const QString& price) {
    const Element input = run.wait_visible(field, u"The price field for %1"_s.arg(market));
    run.browser().execute_script(u"arguments[0].value = '';"_s, {input});
    input.send_keys(price);
    run.browser().execute_script(u"arguments[0].blur();"_s, {input});
    run.sleep(run.job.settings.price_delay_seconds());
}

}  // namespace

namespace steps {

void handle_prices(RunContext& run, const ProductSettings& product) {
    run.check_cancelled();
    const OrderedMap<QString> locators = ProductData::SELECTORS().value(product.product_id).prices;
    if (product.prices.empty() || locators.empty()) {
        console::print(u"    - No prices to set or selectors not found, skipping."_s);
        return;
    }
    run.attempt(u"Could not set the prices of "_s + product.product_id, [&] {
        for (const auto& [market, price] : product.prices) {
            run.check_cancelled();
            const QString xpath = locators.value(market);
            if (xpath.isEmpty()) {
                console::print(u"      - Skipping price for '%1' (no selector defined)."_s.arg(market));
            } else if (price.isEmpty()) {
                run.log.warn(u"The template's price for %1 of %2 is no number."_s.arg(market, product.product_id));
            } else {
                run.attempt(u"Could not set the price for %1 of %2"_s.arg(market, product.product_id),
                            [&, &market_code = market, &price_text = price] {
                                type_price(run, Locator::xpath(xpath), market_code, price_text);
                            });
            }
        }
    });
}

}  // namespace steps
