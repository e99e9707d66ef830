#include "automation/steps/autosaved_draft.h"

#include "automation/run/run_context.h"
#include "automation/steps/listing_fields.h"
#include "automation/steps/product_editor.h"
#include "automation/steps/result_edit_url.h"
#include "catalog/product_data.h"
#include "store/records/text_rules.h"
#include "webdriver/error.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace {

constexpr int PAGE_TIMEOUT = 20;    ///< in seconds, for retries while the page is unreachable
constexpr int FORM_TIMEOUT = 20;    ///< in seconds, for the design's form to appear; long enough for slow connections
constexpr int PART_TIMEOUT = 8;     ///< in seconds, for other parts of the page to load
constexpr int DISPLAY_TIMEOUT = 2;  ///< in seconds, for artwork to appear in an open editor

/// Returns whether the page shows at least one title, and only titles from the card. Some of the card's titles may be
/// missing, since the failed run may not have entered all of them.
bool shows_title(RunContext& run) {
    steps::show_title(run);
    QStringList titles = steps::card_titles(run);
    for (QString& title : titles) title = text_rules::comparable(title);
    const QStringList shown = steps::shown_titles(run);
    return !shown.isEmpty() && std::ranges::all_of(shown, [&titles](const QString& title) {
        return titles.contains(text_rules::comparable(title));
    });
}

/// Opens a product's editor and returns whether it shows artwork on the front or back.
bool shows_artwork(RunContext& run, const QString& product_id) {
    const auto has_artwork = [&] { return steps::read_editor(run, product_id).has_artwork.value_or(false); };
    return run.attempt_quietly(u"No artwork on "_s + ProductData::title(product_id), [&] {
        steps::open_editor(run, product_id);
        const bool is_on_front = run.attempt_quietly(
            u"The front has no artwork"_s, [&] { run.wait_for(u"The artwork"_s, has_artwork, DISPLAY_TIMEOUT); });
        if (is_on_front) return;
        steps::show_back(run, product_id);
        run.wait_for(u"The artwork"_s, has_artwork, DISPLAY_TIMEOUT);
    });
}

bool shows_listing(RunContext& run, const QString& edit_url) {
    const Locator form = Locator::id(u"select-marketplace-button-original"_s);
    run.wait_for(
        u"The design's page"_s,
        [&] {
            try {
                run.browser().open(edit_url);
            } catch (const webdriver::WebDriverError& error) {
                if (error.code() != u"page unreachable") throw;
                return false;
            }
            run.wait_present(form, u"The design's form"_s, FORM_TIMEOUT);
            return true;
        },
        PAGE_TIMEOUT);
    const auto has_title = [&run] { return shows_title(run); };
    run.wait_for(u"The title"_s, has_title, PART_TIMEOUT);
    const QStringList products = steps::edit_buttons(run).keys();
    return std::ranges::any_of(products, [&run](const QString& id) { return shows_artwork(run, id); });
}

}  // namespace

namespace steps {

QString find_autosaved_draft(RunContext& run) {
    QString found;
    if (run.job.is_edit_mode() || run.is_cancelled()) return found;
    run.attempt_quietly(u"The marketplace has not autosaved a draft"_s, [&] {
        QString edit_url = parse_edit_url(run.browser().current_url());
        if (edit_url.isNull()) edit_url = run.autosaved_url;
        if (edit_url.isNull()) return;
        RunContext background_run = run.in_background_tab(PART_TIMEOUT);
        if (shows_listing(background_run, edit_url)) found = edit_url;
    });
    return found;
}

}  // namespace steps
