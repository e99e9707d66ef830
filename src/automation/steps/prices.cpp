#include "automation/design/price_text.h"
#include "automation/run/run_context.h"
#include "automation/steps/product_details.h"
#include "catalog/product_data.h"
#include "foundation/console.h"
#include "webdriver/error.h"

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

/// Gives what the field shows then. It is left at once: what somebody types elsewhere meanwhile must not end up in it.
QString type_into(RunContext& run, const Element& input, const QString& text) {
    constexpr auto CLEAR = R"(
        const isLocked = arguments[0].disabled || arguments[0].readOnly;
        if (!isLocked) arguments[0].value = '';
        return isLocked ? arguments[0].value : null;
    )";
    if (const Json locked = run.browser().read_with_script(QString::fromLatin1(CLEAR), {input}); !locked.is_null())
        return json::to_text(locked);
    input.send_keys(text);
    return json::to_text(run.browser().read_with_script(
        u"const shown = arguments[0].value; arguments[0].blur(); return shown;"_s, {input}));
}

void type_price(RunContext& run, const Element& input, const QString& price) {
    const QString shown = type_into(run, input, price);
    // A field that takes only digits makes 25000 of "2500.0".
    if (const QString whole = without_decimals(price); !whole.isEmpty() && !shows_price(shown, price))
        type_into(run, input, whole);
    run.sleep(run.job.settings.price_delay_seconds());
}

/// Without its field, a price that nobody chose would go online.
Element find_field(RunContext& run, const QString& xpath, const QString& name, int seconds) {
    try {
        return run.wait_visible(Locator::xpath(xpath), name, seconds);
    } catch (const webdriver::WaitTimeout& timeout) {
        if (run.job.publishes()) throw RunFailedError(QString::fromUtf8(timeout.what()));
        throw;
    }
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
    constexpr int SECONDS_TO_TYPE = 5;
    const QString title = ProductData::title(product.product_id);
    int seconds = 0;
    for (const auto& [market, price] : product.prices) {
        run.check_cancelled();
        const QString xpath = locators.value(market);
        if (xpath.isEmpty()) {
            console::print(u"      - Skipping price for '%1' (no selector defined)."_s.arg(market));
            continue;
        }
        if (price.isEmpty()) {
            run.log.warn(u"The template's price for %1 of %2 is no number."_s.arg(market, title));
            continue;
        }
        const bool is_typed = run.attempt(u"Could not set the price for %1 of %2"_s.arg(market, title), [&] {
            const QString name = u"The price field for %1 of %2"_s.arg(market, title);
            // The page may draw the editor anew in the middle of it.
            const auto type = [&, &amount = price] {
                type_price(run, find_field(run, xpath, name, seconds), amount);
                return true;
            };
            run.wait_for(name, type, SECONDS_TO_TYPE);
        });
        // The other fields have had their time, too.
        if (!is_typed) seconds = 1;
    }
}

}  // namespace steps
