#include "automation/steps/open_design.h"

#include "automation/run/plain_reason.h"
#include "automation/run/run_context.h"
#include "automation/steps/sign_in.h"
#include "webdriver/error.h"

#include <QUrl>

#include <chrono>
#include <optional>
#include <utility>

using namespace Qt::StringLiterals;
using steps::ShownPage;

namespace {

const QString NO_DESIGN_PAGE =
    u"The marketplace's design page did not open. Check the browser window, then press Resume Automation."_s;
const QString OTHER_PAGE =
    u"The marketplace shows another page instead of the design page, for example to accept new terms. Check the browser window"_s;
const QString NO_SUCH_DESIGN =
    u"This design's page did not open. Check its Design ID and whether it still exists on the marketplace."_s;

/// Returns whether the browser shows the form of a design. Other pages may have a field for files or a button with the
/// same ID, too, so these count only at the usual address.
bool is_design_page(RunContext& run) {
    const auto has = [&run](const QString& selector) {
        return !run.browser().find_elements(webdriver::Locator::css(selector)).isEmpty();
    };
    return has(u"#select-marketplace-button-original, div.design-details"_s) ||
           (has(u"input[type='file'], #draft-button, #submit-button"_s) &&
            QUrl(run.browser().current_url()).path().startsWith(u"/designs/"));
}

/// Throws PageFailedError if the server returned an error for one of the page's entries of this type: "navigation" for
/// the page itself, or "resource" for its data.
void throw_if_server_error(RunContext& run, const QString& type) {
    constexpr auto HAS_SERVER_ERROR =
        "return performance.getEntriesByType(arguments[0]).some(({ responseStatus }) => responseStatus >= 500);";
    if (run.browser().execute_idempotent_script(QString::fromLatin1(HAS_SERVER_ERROR), {type}) == Json(true))
        throw PageFailedError(NO_DESIGN_PAGE, FailureKind::MarketplaceUnreachable);
}

std::optional<ShownPage> find_page(RunContext& run) {
    if (steps::is_sign_in_page(run)) return ShownPage::SignIn;
    return is_design_page(run) ? std::optional(ShownPage::Design) : std::nullopt;
}

ShownPage open_page(RunContext& run, const QString& address) {
    try {
        run.wait_for(u"The design page"_s, [&] {
            run.browser().open(address);  // wait_for() repeats this if an alert of the previous page interrupts it
            return true;
        });
        throw_if_server_error(run, u"navigation"_s);
        run.log.debug_edit(u"Detecting whether login prompt or editor workspace is visible..."_s);
        // Wait longer than for single elements: a slow page that is reloaded too early never appears.
        return *run.wait_for(
            u"The design page"_s, [&run] { return find_page(run); }, 2 * run.job.settings.default_timeout_sec);
    } catch (const webdriver::WebDriverError& error) {
        if (error.code() == u"page unreachable") throw OfflineError();
        if (error.code() == u"timeout")
            throw PageFailedError(
                page_timeout_message(run.job.settings.page_load_timeout_ms) + u" Then press Resume Automation."_s,
                FailureKind::MarketplaceUnreachable);
        if (!dynamic_cast<const webdriver::WaitTimeout*>(&error)) throw;
        // If an edit page is missing, the reason may concern only this design: it may have been deleted. If the page
        // for new designs is missing, other listings would probably fail, too.
        if (run.job.is_edit_mode()) throw PageFailedError(NO_SUCH_DESIGN);
        throw_if_server_error(run, u"resource"_s);
        throw PageFailedError(OTHER_PAGE + u", then press Resume Automation."_s, FailureKind::OtherPageShown);
    }
}

/// Waits until the browser leaves the page to which the marketplace has redirected it, at most until `end`. Doesn't
/// reload that page, since the user may be filling it in. Returns the expected page if it appears there after all.
std::optional<ShownPage> wait_for_user(RunContext& run, const QString& page,
                                       std::chrono::steady_clock::time_point end) {
    std::optional<ShownPage> found;
    const auto is_over = [&] {
        if (run.browser().current_url() != page) return true;
        found = find_page(run);
        return found.has_value();
    };
    run.poll(is_over, end);
    return found;
}

}  // namespace

namespace steps {

ShownPage open_design(RunContext& run, const QString& address) {
    constexpr int MAX_RETRIES = 2;
    constexpr double RETRY_DELAY_SECONDS = 2.0;
    const auto end = run.now() + std::chrono::seconds(run.job.settings.outage_limit_sec);
    std::optional<FailureKind> shown;  // kind of the failure that was last shown to the user
    for (int retries = 0;; ++retries) {
        try {
            return open_page(run, address);
        } catch (const PageFailedError& failure) {
            run.log.print_info(QString::fromUtf8(failure.what()));
            const bool may_be_temporary = failure.kind() != FailureKind::Failed;
            const bool is_other_page = failure.kind() == FailureKind::OtherPageShown;
            const QString page = is_other_page ? run.browser().current_url() : QString();
            if (may_be_temporary && std::exchange(shown, failure.kind()) != failure.kind())
                run.log.show(is_other_page ? OTHER_PAGE + u'.'
                                           : u"The marketplace cannot be reached. Trying again..."_s);
            if (is_other_page && QUrl(page).path() != QUrl(address).path())
                if (const auto found = wait_for_user(run, page, end)) return *found;
            const bool is_last_attempt = may_be_temporary ? run.now() >= end : retries == MAX_RETRIES;
            if (is_last_attempt) throw RunFailedError(failure);  // run_on_design_page() would retry a PageFailedError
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
