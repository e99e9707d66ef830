#include "automation/steps/open_design.h"

#include "automation/run/run_context.h"
#include "automation/steps/sign_in.h"
#include "webdriver/error.h"

#include <QUrl>

using namespace Qt::StringLiterals;
using steps::ShownPage;

namespace {

const QString NO_DESIGN_PAGE =
    u"The marketplace does not show its page for designs. Look at the browser window, then press Resume Automation."_s;
const QString NO_SUCH_DESIGN = u"The marketplace does not show this design's edit page."_s;

bool is_design_page(RunContext& run) {
    const webdriver::Locator parts = webdriver::Locator::css(
        u"input[type='file'], #select-marketplace-button-original, div.design-details, #draft-button, #submit-button"_s);
    return !run.browser().find_elements(parts).isEmpty() &&
           QUrl(run.browser().current_url()).path().startsWith(u"/designs/");
}

void end_if_server_error(RunContext& run) {
    constexpr auto IS_SERVER_ERROR = "return performance.getEntriesByType('navigation')[0]?.responseStatus >= 500;";
    if (run.browser().read_with_script(QString::fromLatin1(IS_SERVER_ERROR)) == Json(true))
        throw PageFailedError(NO_DESIGN_PAGE, FailureKind::NoInternet);
}

ShownPage open_page(RunContext& run, const QString& address) {
    try {
        run.wait_for(u"The design page"_s, [&] {
            run.browser().open(address);  // again when a message box of the page before has swallowed it
            return true;
        });
        end_if_server_error(run);
        run.log.debug_edit(u"Detecting whether login prompt or editor workspace is visible..."_s);
        return *run.wait_for(u"The design page"_s, [&run]() -> std::optional<ShownPage> {
            if (steps::is_sign_in_page(run)) return ShownPage::SignIn;
            return is_design_page(run) ? std::optional(ShownPage::Design) : std::nullopt;
        });
    } catch (const webdriver::WebDriverError& error) {
        if (error.code() == u"page unreachable") throw OfflineError();
        if (error.code() == u"timeout")
            throw PageFailedError(u"The marketplace's page did not load within %1 seconds."_s.arg(
                                      run.job.settings.page_load_timeout_ms / 1000),
                                  FailureKind::NoInternet);
        if (!dynamic_cast<const webdriver::WaitTimeout*>(&error)) throw;
        // Every other new design would meet the same, but only this one may have been deleted.
        if (run.job.is_edit_mode()) throw PageFailedError(NO_SUCH_DESIGN);
        throw PageFailedError(NO_DESIGN_PAGE, FailureKind::NoInternet);
    }
}

}  // namespace

namespace steps {

ShownPage open_design(RunContext& run, const QString& address) {
    using Clock = std::chrono::steady_clock;
    constexpr int MOST_REPETITIONS = 2;
    constexpr double PAUSE_SECONDS = 2.0;
    const Clock::time_point end = Clock::now() + std::chrono::seconds(run.job.settings.outage_limit_sec);
    for (int repetitions = 0;; ++repetitions) {
        try {
            return open_page(run, address);
        } catch (const PageFailedError& failure) {
            run.log.note(QString::fromUtf8(failure.what()));
            const bool is_outage = failure.kind() == FailureKind::NoInternet;
            if (is_outage ? Clock::now() >= end : repetitions == MOST_REPETITIONS)
                throw RunFailedError(failure);  // no longer one that a fresh page might mend
        }
        run.sleep(PAUSE_SECONDS);
    }
}

bool opens_design(RunContext& run, const QString& address) {
    try {
        return open_page(run, address) == ShownPage::Design;
    } catch (const OfflineError&) {
        throw;
    } catch (const PageFailedError&) {
        return false;
    }
}

}  // namespace steps
