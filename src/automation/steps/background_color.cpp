#include "automation/steps/background_color.h"

#include "automation/design/color_text.h"
#include "automation/design/entered_listing.h"
#include "automation/run/run_context.h"
#include "automation/steps/page_messages.h"
#include "automation/steps/product_editor.h"
#include "automation/steps/shown_editor.h"
#include "catalog/listing_fields.h"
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
const QString BLACK = u"#000000"_s;
const QString WHITE = u"#ffffff"_s;
constexpr auto ANY_COLOR_INPUT = "input[spellcheck='false'], input[style*='font-size: 11px'], input[placeholder='']"_L1;

/// Returns whether the input is one of the page's price or text fields. The color field is searched for on the whole
/// page, so these fields must be excluded.
bool is_other_field(const Element& input) {
    const QString control = input.attribute(u"formcontrolname"_s).value_or(QString());
    return control == "amount"_L1 || std::ranges::any_of(LISTING_FIELDS, [&control](const ListingField& field) {
               return control == field.control;
           });
}

bool is_same(const std::optional<QString>& shown, const QString& color) {
    return shown && is_same_color(*shown, color);
}

/// Returns whether a color such as "#000000" repeats a single digit.
bool has_single_digit(const QString& color) {
    return color.count(color.back(), Qt::CaseInsensitive) == color.size() - 1;
}

/// Color picker of one product on the page.
class ColorPicker {
public:
    ColorPicker(RunContext& run, const EnteredProduct& product)
        : run_(run),
          product_(product),
          product_id_(product.settings.product_id),
          title_(ProductData::title(product_id_)),
          button_(ProductData::SELECTORS().value(product_id_).print_options.value(u"background_color_btn"_s)),
          input_(ProductData::SELECTORS().value(product_id_).print_options.value(u"background_color_input"_s)) {}

    bool open();  ///< returns false if the page has no known color button
    std::optional<Element> find_input();
    void enter(const Element& input, const QString& color);  ///< also closes the picker

    /// Waits until the page shows the product's color or the time is up. Returns the color last read; nullopt if the
    /// page shows none. Usually opens the picker, since most pages show the color only there.
    std::optional<QString> wait_for_color(int seconds, bool is_behind_dialog = false);

private:
    void print_line(const QString& line) const { console::print(u"      - "_s + line); }
    void wait_until_open();
    void type(const Element& input, const QString& color);
    void close(const Element& input);
    bool is_usable(const Element& input) const;
    std::optional<Element> first_match(const QString& selector);
    std::optional<Element> find_after_second_click();

    RunContext& run_;
    const EnteredProduct& product_;
    const QString product_id_;
    const QString title_;
    const QString button_;
    const QString input_;
    Json other_fields_;  ///< inputs that were visible before open() clicked the button
};

bool ColorPicker::open() {
    if (button_.isEmpty()) {
        run_.log.warn(u"Could not set the background color of %1: its button on the page is unknown."_s.arg(title_));
        return false;
    }
    print_line(u"Looking for color button: "_s + button_);
    if (run_.browser().find_elements(Locator::css(button_)).isEmpty()) {
        run_.log.warn(u"The page has no button for the background color of %1."_s.arg(title_));
        return false;
    }
    other_fields_ = run_.browser().execute_idempotent_script(
        u"return [...document.querySelectorAll('input')].filter(field => field.getClientRects().length > 0);"_s);
    run_.click(Locator::css(button_), u"The color button"_s);
    wait_until_open();
    return true;
}

/// Waits until the page seems to show the picker. Ignores a timeout, since find_input() may find the color field
/// anyway.
void ColorPicker::wait_until_open() {
    constexpr int WAIT_TIMEOUT = 8;
    const auto any_indicator = [this] {
        return std::ranges::any_of(PICKER_INDICATORS, [this](QLatin1StringView indicator) {
            return !run_.browser().find_elements(Locator::css(indicator)).isEmpty();
        });
    };
    try {
        run_.wait_for(u"The color picker"_s, any_indicator, WAIT_TIMEOUT);
        run_.sleep(0.5);
    } catch (const webdriver::WaitTimeout&) {
        print_line(u"Using fallback timing for color picker"_s);
    }
}

bool ColorPicker::is_usable(const Element& input) const {
    return input.is_displayed() && input.is_enabled() && !is_other_field(input) &&
           std::ranges::find(other_fields_, input.to_json()) == other_fields_.end();
}

std::optional<Element> ColorPicker::first_match(const QString& selector) {
    try {
        for (const Element& element : run_.browser().find_elements(Locator::css(selector))) {
            try {
                if (is_usable(element)) return element;
            } catch (const webdriver::WebDriverError&) {
                // Try the next element, since the page may have removed this one.
            }
        }
    } catch (const webdriver::WebDriverError& error) {
        run_.rethrow_if_fatal(error);
    }
    return std::nullopt;
}

/// Prints the state of all inputs, since a log must show why the run has chosen the wrong one or none.
void print_inputs(RunContext& run, const QString& product_id) {
    constexpr auto DESCRIBE_INPUTS = R"(
        const state = value => value ? 'True' : 'False';
        return [...document.querySelectorAll('input')].map((input, index) =>
            `Input ${index}: displayed=${state(input.checkVisibility({visibilityProperty: true}))}, ` +
            `enabled=${state(!input.matches(':disabled'))}, class=${input.getAttribute('class') ?? 'None'}`);
    )";
    const QString start = u"      - ACCESSORY DEBUG (%1): "_s.arg(product_id);
    console::print(start + u"Starting detailed element inspection..."_s);
    try {
        const Json inputs = run.browser().execute_idempotent_script(QString::fromLatin1(DESCRIBE_INPUTS));
        console::print(start + u"Found %1 input elements"_s.arg(inputs.size()));
        for (const Json& input : inputs) console::print(start + json::to_text(input));
    } catch (const webdriver::WebDriverError& error) {
        console::print(start + u"Error during inspection: "_s + QString::fromUtf8(error.what()));
    }
}

std::optional<Element> ColorPicker::find_input() {
    print_inputs(run_, product_id_);
    print_line(u"Trying primary selector: "_s + input_);
    if (const auto input = visible(run_.browser(), Locator::css(input_))) return input;
    print_line(u"Primary selector failed"_s);
    for (const QLatin1StringView selector : ALTERNATIVE_INPUTS) {
        print_line(u"Trying alternative selector: "_s + selector);
        run_.sleep(0.3);
        if (const auto input = first_match(selector)) return input;
    }
    print_line(u"Final fallback: searching all input elements..."_s);
    if (const auto input = first_match(ANY_COLOR_INPUT)) return input;
    return find_after_second_click();
}

std::optional<Element> ColorPicker::find_after_second_click() {
    const QString context = u"ACCESSORY SPECIAL (%1): "_s.arg(product_id_);
    std::optional<Element> input;
    run_.attempt_quietly(context + u"No second click"_s, [&] {
        print_line(context + u"Re-clicking color button..."_s);
        run_.browser().find_element(Locator::css(button_)).click();
        run_.sleep(3);
        for (const QLatin1StringView selector : SECOND_CLICK_INPUTS) {
            print_line(context + u"Trying %1 after extended wait..."_s.arg(selector));
            input = first_match(selector);
            if (input) return;
        }
    });
    return input;
}

void ColorPicker::enter(const Element& input, const QString& color) {
    print_line(u"Setting color input value to: "_s + color);
    // The field may ignore a color that it already shows, even if the design has another one or none. So enter another
    // color first. If the color repeats a single digit, that isn't necessary: the color already takes effect after
    // three digits, since "000" is short for "000000".
    const Json shown = run_.browser().execute_idempotent_script(u"return arguments[0].value;"_s, {input});
    if (is_same_color(json::to_text(shown), color) && !has_single_digit(color)) type(input, BLACK);
    type(input, color);
    print_line(u"Closing color picker..."_s);
    close(input);
}

/// Types a color into the field and leaves it, so that the color takes effect.
void ColorPicker::type(const Element& input, const QString& color) {
    input.clear();
    run_.sleep(0.2);
    run_.browser().execute_script(u"arguments[0].value = '';"_s, {input});
    run_.sleep(0.2);
    input.click();
    input.send_keys(QString(color).remove(u'#'));
    run_.sleep(0.3);
    input.send_keys(webdriver::keys::RETURN);
    run_.sleep(0.5);
    run_.attempt_quietly(u"The Enter key has closed the color picker"_s,
                         [&] { input.send_keys(webdriver::keys::TAB); });
    run_.sleep(0.2);
}

/// Closes the picker. Ignores errors, since they don't affect the color.
void ColorPicker::close(const Element& input) {
    run_.attempt_quietly(u"The color picker may still be open"_s, [&] {
        input.send_keys(webdriver::keys::ESCAPE);
        run_.sleep(0.3);
        run_.browser().execute_script(u"document.body.click();"_s);
        run_.sleep(0.2);
    });
}

std::optional<QString> ColorPicker::wait_for_color(int seconds, bool is_behind_dialog) {
    constexpr std::chrono::seconds OPEN_TIMEOUT{1};
    const Locator field = Locator::css(input_);
    const auto click = [&](const Element& button) {
        if (is_behind_dialog)
            run_.script_click(button);
        else
            run_.click(button);
    };
    Json clicked;
    std::chrono::steady_clock::time_point clicked_at;
    const auto ensure_open = [&] {
        // If the page has replaced the color button, click the new one: the old one may have belonged to the previous
        // product's editor. If the picker doesn't appear, click again: it may still have been closing.
        const Element button = run_.browser().find_element(Locator::css(button_));
        const bool is_late = run_.now() - clicked_at > OPEN_TIMEOUT && !run_.find_visible(field);
        if (button.to_json() == clicked && !is_late) return;
        click(button);
        clicked = button.to_json();
        clicked_at = run_.now();
    };

    const QString& color = *product_.settings.background_color;
    const std::optional<qsizetype> part = product_.background_color_display.button_part;
    std::optional<QString> shown;
    run_.attempt_quietly(u"The page does not show the background color"_s, [&] {
        const auto is_shown = [&] {
            if (!part) ensure_open();
            const steps::EditorContent editor = steps::read_editor(run_, product_id_);
            shown = part ? editor.button_colors.value(*part) : editor.background_color;
            return is_same(shown, color);
        };
        run_.wait_for(u"The color "_s + color, is_shown, seconds);
    });
    if (part) return shown;
    run_.attempt_quietly(u"The color picker may still be open"_s, [&] {
        const std::optional<Element> input = run_.find_visible(field);
        if (input && is_behind_dialog)  // the Escape key would close the dialog
            click(run_.browser().find_element(Locator::css(button_)));
        else if (input)
            close(*input);
    });
    return shown;
}

/// Returns whether the color button has lost the background color, which it showed after the run had entered it.
bool has_button_lost_color(RunContext& run, const EnteredProduct& product) {
    constexpr int DISPLAY_TIMEOUT = 3;
    const QString& color = *product.settings.background_color;
    const QStringList& old_colors = product.background_color_display.button_colors;
    const auto is_kept = [&] {
        const QStringList colors = steps::read_editor(run, product.settings.product_id).button_colors;
        for (qsizetype part = 0; part < old_colors.size(); ++part)
            if (is_same_color(old_colors[part], color) && !is_same_color(colors.value(part), color)) return false;
        return true;
    };
    return !run.attempt_quietly(u"The color button shows another color"_s,
                                [&] { run.wait_for(u"The color button's color"_s, is_kept, DISPLAY_TIMEOUT); });
}

/// Colors that the page shows for a product.
struct ShownColors {
    QStringList button;             ///< EditorContent::button_colors
    std::optional<QString> picker;  ///< nullopt if unknown
};

/// Enters a background color. Returns the colors shown before; nullopt if the page has no known control for the color.
std::optional<ShownColors> enter_color(RunContext& run, const EnteredProduct& product, const QString& color) {
    const QString& id = product.settings.product_id;
    steps::begin_entry(run, {PageEntry::BackgroundColor, id});
    ColorPicker picker(run, product);
    ShownColors before{.button = steps::read_editor(run, id).button_colors, .picker = {}};
    if (!picker.open()) return std::nullopt;
    const std::optional<Element> input = picker.find_input();
    if (!input) {
        run.log.warn(u"The page has no field for the background color of %1."_s.arg(ProductData::title(id)));
        return std::nullopt;
    }
    before.picker = steps::read_editor(run, id).background_color;
    picker.enter(*input, color);
    return before;
}

/// Returns the index of the color button's part that now shows `color`, but had another one in `old_colors`. Returns
/// nullopt if there is none or the picker is still open.
std::optional<qsizetype> find_changed_part(const steps::EditorContent& editor, const QStringList& old_colors,
                                           const QString& color) {
    const QStringList& colors = editor.button_colors;
    const bool is_picker_open = editor.background_color.has_value();
    if (is_picker_open || colors.size() != old_colors.size()) return std::nullopt;
    for (qsizetype part = 0; part < colors.size(); ++part)
        if (is_same_color(colors[part], color) && !is_same_color(old_colors[part], color)) return part;
    return std::nullopt;
}

/// Returns whether the page shows the entered background color or doesn't show any. Remembers where it shows the color.
bool shows_entered_color(RunContext& run, EnteredProduct& product, const ShownColors& before) {
    constexpr int DISPLAY_TIMEOUT = 3;
    const QString& id = product.settings.product_id;
    const QString& color = *product.settings.background_color;
    BackgroundColorDisplay& display = product.background_color_display;
    const std::optional<qsizetype> changed_part = find_changed_part(steps::read_editor(run, id), before.button, color);
    const std::optional<QString> shown = steps::wait_for_background_color(run, product, DISPLAY_TIMEOUT);
    if (!shown || is_same(shown, color)) {
        display.is_picker_reliable |= shown && before.picker && !is_same(before.picker, color);
        display.button_colors = steps::read_editor(run, id).button_colors;
        return true;
    }
    // Some pickers always open with the same color. Then, only the color button shows the design's color.
    display.button_part = changed_part;
    if (changed_part && is_same(steps::wait_for_background_color(run, product, DISPLAY_TIMEOUT), color)) return true;
    display.button_part.reset();
    return false;
}

/// Sets the background color. Returns false if the page has no known control for it or then shows another color.
bool set_color(RunContext& run, EnteredProduct& product) {
    const QString& color = *product.settings.background_color;
    product.background_color_display = {.is_picker_reliable = product.background_color_display.is_picker_reliable};
    std::optional<ShownColors> before = enter_color(run, product, color);
    if (!before) return false;
    if (shows_entered_color(run, product, *before)) {
        // Don't record what the picker showed if only the button shows the design's color. After a second entry, don't
        // record anything either, since the picker then showed the color that was entered in between.
        if (!product.background_color_display.button_part)
            steps::record_background_color_before(run, product.settings.product_id, before->picker);
        return true;
    }
    // Enter the color again, since the picker may have shown the design's color only after the first entry. Enter
    // another one in between, so that the button visibly changes.
    if (!enter_color(run, product, is_same_color(color, BLACK) ? WHITE : BLACK)) return false;
    before = enter_color(run, product, color);
    if (!before) return false;
    if (shows_entered_color(run, product, *before)) return true;
    run.messages.record_refusal({PageEntry::BackgroundColor, product.settings.product_id});
    run.log.warn(u"The marketplace did not keep the background color of %1."_s.arg(
                     ProductData::title(product.settings.product_id)) +
                 steps::quote_in_warning(run, PageEntry::BackgroundColor));
    return false;
}

}  // namespace

namespace steps {

bool handle_background_color(RunContext& run, EnteredProduct& product) {
    constexpr int ENTRY_TIMEOUT = 30;  // in seconds; a slow page needs 10 for the first attempt
    run.check_cancelled();
    const QString title = ProductData::title(product.settings.product_id);
    // An imported template may contain any text instead of a color, so check it before typing it into the page.
    static const QRegularExpression valid_color(u"^#[0-9a-fA-F]{6}\\z"_s);
    if (!valid_color.match(*product.settings.background_color).hasMatch()) {
        run.log.warn(u"The template's background color for %1 is not a valid color."_s.arg(title));
        return false;
    }
    bool is_set = false;
    run.attempt(u"Could not set the background color of "_s + title, [&] {
        // wait_for() calls this again if the page closes the picker or re-renders the editor while the color is being
        // set.
        const auto set = [&] { return std::optional(set_color(run, product)); };
        is_set = *run.wait_for(u"The color picker"_s, set, ENTRY_TIMEOUT);
    });
    return is_set;
}

bool ensure_background_color(RunContext& run, EnteredProduct& product) {
    constexpr int DISPLAY_TIMEOUT = 5;  // in seconds; the previous product's editor may still be visible at first
    const QString& color = *product.settings.background_color;
    const bool is_shown = is_same(wait_for_background_color(run, product, DISPLAY_TIMEOUT), color);
    // The picker also shows black if no color is set, and some pickers always open with the same color.
    const BackgroundColorDisplay& display = product.background_color_display;
    const bool is_proven = display.button_part || (display.is_picker_reliable && !is_same_color(color, BLACK));
    return (is_shown && is_proven) || handle_background_color(run, product);
}

std::optional<QString> wait_for_background_color(RunContext& run, const EnteredProduct& product, int seconds) {
    return ColorPicker(run, product).wait_for_color(seconds);
}

bool shows_other_background_color(RunContext& run, const EnteredProduct& product, bool is_behind_dialog) {
    constexpr int DISPLAY_TIMEOUT = 3;
    const std::optional<QString> shown = ColorPicker(run, product).wait_for_color(DISPLAY_TIMEOUT, is_behind_dialog);
    return (shown && !is_same(shown, *product.settings.background_color)) || has_button_lost_color(run, product);
}

}  // namespace steps
