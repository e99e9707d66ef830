#include "automation/design/country_names.h"
#include "automation/design/price_text.h"
#include "automation/run/run_context.h"
#include "automation/steps/page_messages.h"
#include "automation/steps/product_details.h"
#include "catalog/product_data.h"
#include "foundation/console.h"
#include "webdriver/error.h"

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

/// Types the text into the field, unless it is locked, and returns the value that the field then shows. Afterwards,
/// removes the keyboard focus, since the field could otherwise receive text that the user types at the same time.
QString type_into(RunContext& run, const Element& input, const QString& text) {
    constexpr auto CLEAR_FIELD = R"(
        const isLocked = arguments[0].disabled || arguments[0].readOnly;
        if (!isLocked) arguments[0].value = '';
        return isLocked ? arguments[0].value : null;
    )";
    if (const Json locked = run.browser().execute_idempotent_script(QString::fromLatin1(CLEAR_FIELD), {input});
        !locked.is_null())
        return json::to_text(locked);
    input.send_keys(text);
    return json::to_text(run.browser().execute_idempotent_script(
        u"const shown = arguments[0].value; arguments[0].blur(); return shown;"_s, {input}));
}

void type_price(RunContext& run, const Element& input, const QString& price) {
    const QString shown = type_into(run, input, price);
    // If the field shows another price, type only the whole number: some fields turn "2500.0" into 25000.
    if (const QString whole = whole_price(price); !whole.isEmpty() && !shows_price(shown, price))
        type_into(run, input, whole);
    run.sleep(run.job.settings.price_delay_seconds());
}

/// Finds a price field. If the field is missing and the listing is to be published, throws RunFailedError, since the
/// product could go online at a wrong price.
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
    constexpr int ENTRY_TIMEOUT = 5;
    int seconds = 0;
    for (const auto& [market, price] : product.prices) {
        run.check_cancelled();
        const QString place = ProductData::title(product.product_id) + u" in "_s + country_names({market});
        const QString xpath = locators.value(market);
        if (xpath.isEmpty()) {
            console::print(u"      - Skipping price for '%1' (no selector defined)."_s.arg(market));
            continue;
        }
        if (price.isEmpty()) {
            run.log.warn(u"The template's price for %1 is not a number."_s.arg(place));
            continue;
        }
        begin_entry(run, {PageEntry::Price, product.product_id, market});
        const bool is_typed = run.attempt(u"Could not set the price of "_s + place, [&] {
            const QString name = u"The price field for "_s + place;
            // wait_for() calls this again if the page re-renders the editor while the price is being typed.
            const auto type = [&, &amount = price] {
                type_price(run, find_field(run, xpath, name, seconds), amount);
                return true;
            };
            run.wait_for(name, type, ENTRY_TIMEOUT);
        });
        // The remaining price fields have had time to load while the run tried to fill this one, so wait only briefly
        // for them.
        if (!is_typed) seconds = 1;
    }
}

}  // namespace steps
