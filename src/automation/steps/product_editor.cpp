#include "automation/steps/product_editor.h"

#include "automation/design/color_text.h"
#include "automation/run/page_script.h"
#include "automation/run/run_context.h"
#include "catalog/product_data.h"
#include "webdriver/error.h"
#include "webdriver/wire.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

const QString EDITOR_SCRIPTS = u"steps/product_editor.js"_s;

/// Converts a class name such as "dark_heather-checkbox" to a color name such as "Dark Heather".
QString color_name(QString token) {
    token.remove(u"-checkbox"_s);
    QStringList words = token.split(u'_');
    for (QString& word : words) word = word.left(1).toUpper() + word.mid(1).toLower();
    return words.join(u' ');
}

Json to_json(const OrderedMap<QString>& locators) {
    Json json = Json::object();
    for (const auto& [name, locator] : locators) json[name.toStdString()] = json::from_text(locator);
    return json;
}

/// Editor that was open before a product's editor was requested.
class PreviousEditor {
public:
    explicit PreviousEditor(RunContext& run) : run_(run) {
        const QList<Element> editors = run.browser().find_elements(Locator::css(u"dimension-editor, price-editor"_s));
        if (editors.isEmpty()) return;
        editor_ = editors.first();
        content_ = describe();
    }

    /// Waits until content of the previous editor disappears. Returns false after a timeout, which also happens if the
    /// new editor has all of that content, too.
    bool wait_until_replaced() const {
        constexpr int WAIT_TIMEOUT = 5;
        if (content_.is_null()) return true;
        try {
            run_.wait_for(
                u"Another editor"_s, [this] { return has_changed_product(); }, WAIT_TIMEOUT);
            return true;
        } catch (const webdriver::WaitTimeout& timeout) {
            run_.log.debug_edit(QString::fromUtf8(timeout.what()));
            return false;
        }
    }

private:
    /// Returns content that usually differs between products' editors; null if the editor is gone or hidden.
    Json describe() const {
        try {
            return run_.browser().execute_idempotent_script(page_script(EDITOR_SCRIPTS, u"describeEditor"_s),
                                                            {*editor_});
        } catch (const webdriver::WebDriverError& error) {
            if (!run_.is_retryable(error)) throw;
            return {};
        }
    }

    /// Returns whether any of the previous content has disappeared. Additional content doesn't indicate another
    /// product: the same product's editor may simply have finished loading.
    bool has_changed_product() const {
        const Json now = describe();
        return now.is_null() || std::ranges::any_of(content_, [&now](const Json& part) {
                   return std::ranges::find(now, part) == now.end();
               });
    }

    RunContext& run_;
    std::optional<Element> editor_;
    Json content_;
};

using Click = std::function<void(const Locator& button, const QString& name)>;

Click click_as_user(RunContext& run) {
    return [&run](const Locator& button, const QString& name) { run.click(button, name); };
}

Click click_behind_dialog(RunContext& run) {
    return [&run](const Locator& button, const QString& name) { run.script_click(run.wait_visible(button, name)); };
}

bool open_editor_with(RunContext& run, const QString& product_id, const Click& click) {
    const QString title = ProductData::title(product_id);
    const bool is_accessory = ProductData::has_background_color(product_id);
    const PreviousEditor previous(run);
    click(Locator::css(ProductData::SELECTORS().value(product_id).edit_button), u"The edit button for "_s + title);
    const bool is_another = previous.wait_until_replaced();
    run.wait_visible(Locator::css(is_accessory ? u"price-editor"_s : u"dimension-editor"_s),
                     u"The editor for "_s + title);
    return is_another;
}

void show_back_with(RunContext& run, const QString& product_id, const Click& click) {
    const OrderedMap<QString> selectors = ProductData::SELECTORS().value(product_id).print_options;
    const QString button = selectors.value(u"back_toggle_btn"_s);
    if (button.isEmpty()) throw std::runtime_error("The product has no back.");
    const QString front_images = steps::read_editor(run, product_id).images;
    click(Locator::css(button), u"The back view's button"_s);
    steps::wait_for_back(run, product_id, front_images);
}

}  // namespace

namespace steps {

OrderedMap<Element> edit_buttons(RunContext& run) {
    OrderedMap<Element> buttons;
    for (const Json& entry : run.browser().execute_idempotent_script(page_script(EDITOR_SCRIPTS, u"findEditButtons"_s)))
        buttons.set(json::to_text(entry.at(0)), webdriver::wire::to_element(run.browser(), entry.at(1)));
    return buttons;
}

bool open_editor(RunContext& run, const QString& product_id) {
    return open_editor_with(run, product_id, click_as_user(run));
}

void open_editor_behind_dialog(RunContext& run, const QString& product_id) {
    open_editor_with(run, product_id, click_behind_dialog(run));
}

void show_back(RunContext& run, const QString& product_id) { show_back_with(run, product_id, click_as_user(run)); }

void show_back_behind_dialog(RunContext& run, const QString& product_id) {
    show_back_with(run, product_id, click_behind_dialog(run));
}

bool has_back_upload_field(RunContext& run, const QString& product_id) {
    const OrderedMap<QString> selectors = ProductData::SELECTORS().value(product_id).print_options;
    return !run.browser().find_elements(Locator::css(selectors.value(u"back_upload_input"_s))).isEmpty();
}

void wait_for_back(RunContext& run, const QString& product_id, const QString& front_images) {
    std::optional<EditorContent> shown;
    const auto is_back = [&] {
        if (has_back_upload_field(run, product_id)) return true;
        shown = read_editor(run, product_id);
        return shown->has_artwork == true && shown->images != front_images;
    };
    try {
        run.wait_for(u"The back side's upload field"_s, is_back);
    } catch (const webdriver::WaitTimeout&) {
        // The same artwork may be on both sides, or its images have no URLs that could be compared.
        if (!shown || shown->has_artwork != true) throw;
    }
}

EditorContent read_editor(RunContext& run, const QString& product_id) {
    const ProductLocators locators = ProductData::SELECTORS().value(product_id);
    const Json shown = run.browser().execute_idempotent_script(
        page_script(EDITOR_SCRIPTS, u"readEditor"_s),
        {to_json(locators.fit_types), to_json(locators.prices), to_json(locators.print_options)});
    const auto to_box = [&run](const Json& entry) {
        return EditorBox{webdriver::wire::to_element(run.browser(), entry.at(1)), entry.at(2).get<bool>()};
    };
    EditorContent content;
    for (const Json& entry : shown.at("fit_types")) content.fit_types.set(json::to_text(entry.at(0)), to_box(entry));
    // If two boxes represent the same color, use only the last one: clicking both would untick the color again.
    for (const Json& entry : shown.at("colors"))
        content.colors.set(color_name(json::to_text(entry.at(0))), to_box(entry));
    for (const Json& entry : shown.at("prices")) {
        content.prices.set(json::to_text(entry.at(0)), json::to_text(entry.at(1)));
        if (entry.at(2).get<bool>()) content.locked_prices.append(json::to_text(entry.at(0)));
    }
    if (const Json& artwork = shown.at("has_artwork"); !artwork.is_null()) content.has_artwork = artwork.get<bool>();
    if (const Json& scale = shown.at("scale"); !scale.is_null()) content.scale = scale.get<int>();
    content.image_count = shown.at("image_count").get<int>();
    content.images = json::to_text(shown.at("images"));
    content.lacks_color_button = shown.at("lacks_color_button").get<bool>();
    if (const QString color = hex_color(json::to_text(shown.at("background_color"))); !color.isEmpty())
        content.background_color = color;
    for (const Json& color : shown.at("button_colors")) content.button_colors.append(hex_color(json::to_text(color)));
    return content;
}

bool is_locked(RunContext& run) {
    return run.browser().execute_idempotent_script(page_script(EDITOR_SCRIPTS, u"isLocked"_s)).get<bool>();
}

void set_box(RunContext& run, const QString& product_id, OrderedMap<EditorBox> EditorContent::*boxes,
             const QString& name, bool ticked) {
    constexpr int CLICK_TIMEOUT = 5;
    const auto click = [&] {
        const std::optional<EditorBox> box = (read_editor(run, product_id).*boxes).find(name);
        if (box && box->is_ticked != ticked) run.click(box->element);
        return box.has_value();
    };
    run.wait_for(u"The checkbox for "_s + name, click, CLICK_TIMEOUT);
}

}  // namespace steps
