#include "automation/run/run_context.h"
#include "automation/steps/product_details.h"
#include "automation/steps/product_editor.h"
#include "automation/steps/shown_editor.h"
#include "catalog/product_data.h"
#include "foundation/console.h"
#include "webdriver/error.h"
#include "webdriver/keys.h"

#include <QRegularExpression>

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

constexpr std::array PICKER_INDICATORS{"color-editable-input"_L1, ".sketch-double"_L1, "input[spellcheck='false']"_L1,
                                       ".color-picker-popover"_L1};
constexpr std::array ALTERNATIVE_INPUTS{"input[spellcheck='false']"_L1,
                                        "color-editable-input input"_L1,
                                        ".sketch-double input"_L1,
                                        "[placeholder=''] input"_L1,
                                        "input[style*='font-size: 11px']"_L1,
                                        ".wrap input"_L1,
                                        "div[_nghost-c41] input"_L1,
                                        "[label='hex'] input"_L1};
constexpr std::array SECOND_CLICK_INPUTS{"color-editable-input input[spellcheck='false']"_L1,
                                         "input[spellcheck='false']"_L1,
                                         "color-editable-input input"_L1,
                                         ".sketch-double input"_L1,
                                         ".wrap input"_L1,
                                         "[placeholder=''] input"_L1};
constexpr auto ANY_COLOR_INPUT = "input[spellcheck='false'], input[style*='font-size: 11px'], input[placeholder='']"_L1;

/// The search for the colour's field ends up looking at every input of the page: these are never it.
bool belongs_to_the_listing(const Element& input) {
    static const QStringList OTHER_FIELDS{u"amount"_s,         u"brandName"_s,      u"title"_s,
                                          u"featureBullet1"_s, u"featureBullet2"_s, u"description"_s};
    return OTHER_FIELDS.contains(input.attribute(u"formcontrolname"_s).value_or(QString()));
}

bool is_same(const std::optional<QString>& shown, const QString& color) {
    return shown && shown->compare(color, Qt::CaseInsensitive) == 0;
}

/// One product's colour picker on the page.
class ColorPicker {
public:
    ColorPicker(RunContext& run, const ProductSettings& product, const OrderedMap<QString>& selectors)
        : run_(run),
          product_id_(product.product_id),
          title_(ProductData::title(product.product_id)),
          button_(selectors.value(u"background_color_btn"_s)),
          input_(selectors.value(u"background_color_input"_s)),
          accessory_(ProductData::has_background_color(product.product_id)) {}

    bool open();  ///< false when the product has no colour button
    std::optional<Element> find_input();
    void enter(const Element& input, const QString& color);

    /// Waits for the colour in a picker that is opened anew: only that shows what the product has. Gives the one that
    /// is shown then; none where the field isn't the usual one.
    std::optional<QString> wait_for_color(const QString& color, int seconds);

private:
    void say(const QString& line) const { console::print(u"      - "_s + line); }
    void wait_until_open();
    void close(const Element& input);
    bool is_usable(const Element& input) const;
    std::optional<Element> first_match(const QString& selector);
    std::optional<Element> find_after_second_click();

    RunContext& run_;
    const QString product_id_;
    const QString title_;
    const QString button_;
    const QString input_;
    const bool accessory_;
    Json other_fields_;  ///< those that were shown before the picker opened, such as a search field
};

bool ColorPicker::open() {
    if (button_.isEmpty()) {
        run_.log.warn(u"The background color of %1 cannot be set: its button on the page is not known."_s.arg(title_));
        return false;
    }
    say(u"Looking for color button: "_s + button_);
    if (run_.browser().find_elements(Locator::css(button_)).isEmpty()) {
        run_.log.warn(u"The page has no button for the background color of "_s + title_);
        return false;
    }
    other_fields_ = run_.browser().read_with_script(
        u"return [...document.querySelectorAll('input')].filter(field => field.getClientRects().length > 0);"_s);
    run_.click(Locator::css(button_), u"The color button"_s);
    wait_until_open();
    return true;
}

/// The picker shows itself by one of several marks. Without any, the search for its field goes on all the same.
void ColorPicker::wait_until_open() {
    constexpr int LIMIT_SECONDS = 5;
    constexpr int SLOW_LIMIT_SECONDS = 3;
    const auto any_indicator = [this] {
        return std::ranges::any_of(PICKER_INDICATORS, [this](QLatin1StringView indicator) {
            return !run_.browser().find_elements(Locator::css(indicator)).isEmpty();
        });
    };
    try {
        run_.wait_for(u"The color picker"_s, any_indicator,
                      accessory_ ? LIMIT_SECONDS + SLOW_LIMIT_SECONDS : LIMIT_SECONDS);
        run_.sleep(0.5);
    } catch (const webdriver::WaitTimeout&) {
        say(u"Using fallback timing for color picker"_s);
    }
}

bool ColorPicker::is_usable(const Element& input) const {
    return input.is_displayed() && input.is_enabled() && !belongs_to_the_listing(input) &&
           std::ranges::find(other_fields_, input.to_json()) == other_fields_.end();
}

std::optional<Element> ColorPicker::first_match(const QString& selector) {
    try {
        for (const Element& element : run_.browser().find_elements(Locator::css(selector))) {
            try {
                if (is_usable(element)) return element;
            } catch (const webdriver::WebDriverError&) {
                // Gone meanwhile: the next one.
            }
        }
    } catch (const webdriver::WebDriverError& error) {
        run_.notice(error);
    }
    return std::nullopt;
}

std::optional<Element> ColorPicker::find_input() {
    if (!input_.isEmpty()) {
        say(u"Trying primary selector: "_s + input_);
        if (const auto input = visible(run_.browser(), Locator::css(input_))) return input;
        say(u"Primary selector failed"_s);
    }
    for (const QLatin1StringView selector : ALTERNATIVE_INPUTS) {
        say(u"Trying alternative selector: "_s + selector);
        run_.sleep(0.3);
        if (const auto input = first_match(selector)) return input;
    }
    say(u"Final fallback: searching all input elements..."_s);
    if (const auto input = first_match(ANY_COLOR_INPUT)) return input;
    return accessory_ ? find_after_second_click() : std::nullopt;
}

std::optional<Element> ColorPicker::find_after_second_click() {
    const QString context = u"ACCESSORY SPECIAL (%1): "_s.arg(product_id_);
    std::optional<Element> input;
    run_.attempt_quietly(context + u"No second click"_s, [&] {
        say(context + u"Re-clicking color button..."_s);
        run_.browser().find_element(Locator::css(button_)).click();
        run_.sleep(3);
        for (const QLatin1StringView selector : SECOND_CLICK_INPUTS) {
            say(context + u"Trying %1 after extended wait..."_s.arg(selector));
            if ((input = first_match(selector))) return;
        }
    });
    return input;
}

void ColorPicker::enter(const Element& input, const QString& color) {
    say(u"Setting color input value to: "_s + color);
    input.clear();
    run_.sleep(0.2);
    run_.browser().execute_script(u"arguments[0].value = '';"_s, {input});
    run_.sleep(0.2);
    input.click();
    input.send_keys(QString(color).remove(u'#'));
    run_.sleep(0.3);
    input.send_keys(webdriver::keys::RETURN);
    run_.sleep(0.5);
    input.send_keys(webdriver::keys::TAB);
    run_.sleep(0.2);
    say(u"Closing color picker..."_s);
    close(input);
}

/// The colour is set; an open picker disturbs nobody.
void ColorPicker::close(const Element& input) {
    run_.attempt_quietly(u"The color picker may still be open"_s, [&] {
        input.send_keys(webdriver::keys::ESCAPE);
        run_.sleep(0.3);
        run_.browser().execute_script(u"document.body.click();"_s);
        run_.sleep(0.2);
    });
}

std::optional<QString> ColorPicker::wait_for_color(const QString& color, int seconds) {
    std::optional<QString> shown;
    run_.attempt_quietly(u"The background color is not to be seen"_s, [&] {
        Json clicked;
        const auto is_shown = [&] {
            // The editor of another product takes its picker along when it gives way.
            if (const Element button = run_.browser().find_element(Locator::css(button_));
                button.to_json() != clicked) {
                run_.click(button);
                clicked = button.to_json();
            }
            shown = steps::read_editor(run_, product_id_).background_color;
            return is_same(shown, color);
        };
        run_.wait_for(u"The color "_s + color, is_shown, seconds);
    });
    if (const auto input = visible(run_.browser(), Locator::css(input_))) close(*input);
    return shown;
}

/// False: the page did not take it.
bool set_color(RunContext& run, const ProductSettings& product, const OrderedMap<QString>& selectors) {
    constexpr int SECONDS_TO_SHOW = 2;
    const QString title = ProductData::title(product.product_id);
    ColorPicker picker(run, product, selectors);
    if (!picker.open()) return false;
    const std::optional<Element> input = picker.find_input();
    if (!input) {
        run.log.warn(u"The page has no field for the background color of "_s + title);
        return false;
    }
    steps::note_background_color_before(run, product.product_id);
    picker.enter(*input, *product.background_color);
    const std::optional<QString> shown = picker.wait_for_color(*product.background_color, SECONDS_TO_SHOW);
    if (!shown || is_same(shown, *product.background_color)) return true;
    run.log.warn(u"The marketplace did not keep the background color of %1."_s.arg(title));
    return false;
}

}  // namespace

namespace steps {

bool handle_background_color(RunContext& run, const ProductSettings& product) {
    constexpr int SECONDS_TO_SET = 10;
    run.check_cancelled();
    const QString color = product.background_color.value_or(QString());
    const OrderedMap<QString> selectors = ProductData::SELECTORS().value(product.product_id).print_options;
    if (color.isEmpty() || selectors.empty()) {
        console::print(u"    - No background color to set or selectors not found, skipping."_s);
        return false;
    }
    const QString title = ProductData::title(product.product_id);
    // Whatever else a template holds, it isn't typed into a page.
    static const QRegularExpression valid_color(u"^#[0-9a-fA-F]{6}\\z"_s);
    if (!valid_color.match(color).hasMatch()) {
        run.log.warn(u"The template's background color for %1 is no color."_s.arg(title));
        return false;
    }
    bool is_set = false;
    run.attempt(u"Could not set the background color of "_s + title, [&] {
        // The page may draw the editor anew in the middle of it.
        const auto set = [&] { return std::optional(set_color(run, product, selectors)); };
        is_set = *run.wait_for(u"The color picker"_s, set, SECONDS_TO_SET);
    });
    return is_set;
}

bool ensure_background_color(RunContext& run, const ProductSettings& product) {
    constexpr int SECONDS_TO_SHOW = 5;  // the editor of another product may still be there
    const OrderedMap<QString> selectors = ProductData::SELECTORS().value(product.product_id).print_options;
    ColorPicker picker(run, product, selectors);
    return is_same(picker.wait_for_color(*product.background_color, SECONDS_TO_SHOW), *product.background_color) ||
           handle_background_color(run, product);
}

}  // namespace steps
