#include "automation/steps/open_design.h"

#include "automation/run/plain_reason.h"
#include "automation/run/run_context.h"
#include "automation/steps/sign_in.h"
#include "webdriver/error.h"

#include <QUrl>

using namespace Qt::StringLiterals;
using steps::ShownPage;

namespace {

const QString NO_DESIGN_PAGE =
    u"The marketplace's design page did not open. Check the browser window, then press Resume Automation."_s;
const QString NO_SUCH_DESIGN =
    u"This design's page did not open. Check its Design ID and whether it still exists on the marketplace."_s;

bool is_design_page(RunContext& run) {
    const webdriver::Locator parts = webdriver::Locator::css(
        u"input[type='file'], #select-marketplace-button-original, div.design-details, #draft-button, #submit-button"_s);
    return !run.browser().find_elements(parts).isEmpty() &&
           QUrl(run.browser().current_url()).path().startsWith(u"/designs/");
}

void throw_if_server_error(RunContext& run) {
    constexpr auto IS_SERVER_ERROR = "return performance.getEntriesByType('navigation')[0]?.responseStatus >= 500;";
    if (run.browser().execute_idempotent_script(QString::fromLatin1(IS_SERVER_ERROR)) == Json(true))
        throw PageFailedError(NO_DESIGN_PAGE, FailureKind::MarketplaceUnreachable);
}

ShownPage open_page(RunContext& run, const QString& address) {
    try {
        run.wait_for(u"The design page"_s, [&] {
            run.browser().open(address);  // wait_for() repeats this if an alert of the previous page interrupts it
            return true;
        });
        throw_if_server_error(run);
        run.log.debug_edit(u"Detecting whether login prompt or editor workspace is visible..."_s);
        return *run.wait_for(u"The design page"_s, [&run]() -> std::optional<ShownPage> {
            if (steps::is_sign_in_page(run)) return ShownPage::SignIn;
            return is_design_page(run) ? std::optional(ShownPage::Design) : std::nullopt;
        });
    } catch (const webdriver::WebDriverError& error) {
        if (error.code() == u"page unreachable") throw OfflineError();
        if (error.code() == u"timeout")
            throw PageFailedError(
                page_timeout_message(run.job.settings.page_load_timeout_ms) + u" Then press Resume Automation."_s,
                FailureKind::MarketplaceUnreachable);
        if (!dynamic_cast<const webdriver::WaitTimeout*>(&error)) throw;
        // If an edit page is missing, the reason may concern only this design: it may have been deleted. If the page
        // for new designs is missing, other listings would probably fail, too, so report an unreachable marketplace.
        if (run.job.is_edit_mode()) throw PageFailedError(NO_SUCH_DESIGN);
        throw PageFailedError(NO_DESIGN_PAGE, FailureKind::MarketplaceUnreachable);
    }
}

}  // namespace

namespace steps {

ShownPage open_design(RunContext& run, const QString& address) {
    constexpr int MAX_RETRIES = 2;
    constexpr double RETRY_DELAY_SECONDS = 2.0;
    const auto end = run.now() + std::chrono::seconds(run.job.settings.outage_limit_sec);
    for (int retries = 0;; ++retries) {
        try {
            return open_page(run, address);
        } catch (const PageFailedError& failure) {
            run.log.print_info(QString::fromUtf8(failure.what()));
            const bool is_outage = failure.kind() == FailureKind::MarketplaceUnreachable;
            const bool is_last_attempt = is_outage ? run.now() >= end : retries == MAX_RETRIES;
            if (is_last_attempt) throw RunFailedError(failure);  // run_on_design_page() would retry a PageFailedError
            if (is_outage && retries == 0) run.log.show(u"The marketplace cannot be reached. Trying again..."_s);
        }
        run.sleep(RETRY_DELAY_SECONDS);
    }
}

bool try_open_design(RunContext& run, const QString& address) {
    try {
        return open_page(run, address) == ShownPage::Design;
    } catch (const OfflineError&) {
        throw;
    } catch (const PageFailedError&) {
        return false;
    }
}

}  // namespace steps
