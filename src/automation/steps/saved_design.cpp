#include "automation/steps/saved_design.h"

#include "automation/plain_reason.h"
#include "automation/product_market.h"
#include "automation/run_context.h"
#include "automation/steps/listing_fields.h"
#include "automation/steps/product_dialog.h"
#include "automation/steps/product_editor.h"
#include "automation/steps/sign_in.h"
#include "catalog/product_data.h"
#include "webdriver/error.h"

#include <functional>

using namespace Qt::StringLiterals;
using steps::EditorContent;
using webdriver::Locator;

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::seconds TIME_TO_SHOW{20};
constexpr int SECONDS_FOR_THE_FORM = 8;
constexpr int SECONDS_TO_SETTLE = 2;

/// One design's page, loaded as often as it takes.
class SavedDesign {
public:
    SavedDesign(RunContext& run, const EnteredListing& entered, const ShownListing& before)
        : run_(run), entered_(entered), before_(before) {}

    DesignLook wait_for_the_save(const QString& edit_url);
    const SaveKind& save() const { return save_; }

private:
    DesignLook look(const QString& edit_url);
    bool has_form();
    DesignLook read();
    void read_texts();
    void read_editor(const EnteredProduct& product);
    void read_markets();
    void settle(const std::function<ShownListing()>& read_part);

    RunContext& run_;
    const EnteredListing& entered_;
    const ShownListing& before_;
    const SaveKind save_{run_.job.is_edit_mode(), run_.job.publishes()};
    ShownListing shown_;
};

DesignLook SavedDesign::wait_for_the_save(const QString& edit_url) {
    const Clock::time_point end = Clock::now() + TIME_TO_SHOW;
    while (true) {
        const DesignLook found = look(edit_url);
        const bool is_final = found.finding == DesignLook::AsSent || run_.job.lessons.ways.contains(found.way());
        if (is_final || Clock::now() >= end) return found;
        run_.sleep(1);
    }
}

DesignLook SavedDesign::look(const QString& edit_url) {
    DesignLook found{.save = save_, .finding = DesignLook::NotOpened};
    try {
        run_.browser().open(edit_url);
        if (has_form()) return read();
        // A published design may have a page without a form, and an edit's design was there before.
        if (!save_.edits && !save_.publishes) found.finding = DesignLook::Nothing;
        found.reason = u"The design's page has no form."_s;
    } catch (const webdriver::WebDriverError& error) {
        if (error.is_session_lost()) throw;
        if (error.code() == u"page unreachable") found.finding = DesignLook::Broken;
        found.reason = plain_reason(error);
    }
    return found;
}

bool SavedDesign::has_form() {
    const Locator button = Locator::id(u"select-marketplace-button-original"_s);
    try {
        run_.wait_for(
            u"The design's form"_s,
            [&] {
                if (!run_.browser().find_elements(button).isEmpty()) return true;
                steps::end_if_shut_out(run_);
                return false;
            },
            SECONDS_FOR_THE_FORM);
        return true;
    } catch (const webdriver::WaitTimeout&) {
        return false;
    }
}

/// The dialog comes last: nobody has to close it.
DesignLook SavedDesign::read() {
    shown_ = {};
    read_texts();
    for (const EnteredProduct& product : entered_.products.products) read_editor(product);
    if (!entered_.products.products.isEmpty()) read_markets();
    return judge(save_, entered_, before_, shown_);
}

/// A page may fill its fields a moment after it shows them.
void SavedDesign::settle(const std::function<ShownListing()>& read_part) {
    ShownListing part;
    try {
        run_.wait_for(
            u"What was entered"_s,
            [&] {
                part = read_part();
                return find_differences(entered_, part, save_.edits).isEmpty();
            },
            SECONDS_TO_SETTLE);
    } catch (const webdriver::WaitTimeout&) {
        // It differs.
    }
    if (!part.texts.empty()) shown_.texts = part.texts;
    for (const auto& [id, editor] : part.editors) shown_.editors.set(id, editor);
}

void SavedDesign::read_texts() {
    settle([this] {
        ShownListing part;
        for (const auto& [code, texts] : entered_.texts)
            part.texts.set(code, steps::texts_of(steps::read_texts(run_, code)));
        return part;
    });
}

void SavedDesign::read_editor(const EnteredProduct& product) {
    const QString& id = product.settings.product_id;
    const QString button = ProductData::SELECTORS().value(id).edit_button;
    // What the run could not open, nobody can compare.
    if (button.isEmpty() || run_.browser().find_elements(Locator::css(button)).isEmpty()) return;
    steps::open_editor(run_, id);
    const bool is_on_back = product.artwork.is_on_back.value_or(false);
    settle([&] {
        ShownEditor editor = steps::describe(steps::read_editor(run_, id));
        if (is_on_back) editor.scale.reset();
        return ShownListing{.editors = {{id, editor}}};
    });
    if (is_on_back) {
        steps::show_back(run_, id);
        settle([&] {
            const EditorContent back = steps::read_editor(run_, id);
            ShownEditor editor = shown_.editors.value(id);
            editor.has_back = back.has_artwork;
            editor.scale = back.scale;
            return ShownListing{.editors = {{id, editor}}};
        });
    }
    if (!product.settings.background_color) return;
    steps::show_background_color(run_, id);
    settle([&] {
        ShownEditor editor = shown_.editors.value(id);
        editor.background_color = steps::read_editor(run_, id).background_color;
        return ShownListing{.editors = {{id, editor}}};
    });
}

void SavedDesign::read_markets() {
    QStringList ticked;
    for (const steps::ProductBox& box : steps::wait_for_product_boxes(run_, steps::open_product_dialog(run_)))
        if (box.is_ticked) ticked.append(box.key);
    shown_.markets = markets_by_product(ticked);
}

}  // namespace

namespace steps {

ShownEditor describe(const EditorContent& content) {
    const auto ticked = [](const OrderedMap<EditorBox>& boxes) {
        QStringList names;
        for (const auto& [name, box] : boxes)
            if (box.ticked) names.append(name);
        return names;
    };
    return {.fit_types = ticked(content.fit_types),
            .colors = ticked(content.colors),
            .prices = content.prices,
            .background_color = content.background_color,
            .has_front = content.has_artwork,
            .scale = content.scale};
}

DesignLook look_at_saved_design(RunContext& run, const QString& edit_url, const EnteredListing& entered,
                                const ShownListing& before) {
    run.browser().set_page_load_timeout(TIME_TO_SHOW);
    SavedDesign design(run, entered, before);
    try {
        return design.wait_for_the_save(edit_url);
    } catch (const RunFailedError& error) {
        // It stands before the sign-in page, or has no network.
        return {.save = design.save(),
                .finding = error.kind() == FailureKind::NoInternet ? DesignLook::Broken : DesignLook::NotOpened,
                .reason = QString::fromUtf8(error.what())};
    }
}

}  // namespace steps
