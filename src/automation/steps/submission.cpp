#include "automation/steps/submission.h"

#include "automation/run_context.h"
#include "foundation/console.h"
#include "webdriver/error.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

/// Creating products takes the site a while. Giving up early would invite a second try, and a second design.
int proof_seconds(const RunContext& run) {
    return std::max(run.job.settings.default_timeout_sec, run.job.settings.upload_timeout_sec);
}

void scroll_to(RunContext& run, const Locator& locator, const QString& name) {
    run.scroll_to(run.wait_clickable(locator, name));
    run.delay_with_safety(1.0);
}

/// The last click. Only one that did not reach its button is made again.
void submit(RunContext& run, const Locator& locator, const QString& name) {
    bool is_announced = false;
    run.wait_for(name, [&] {
        const std::optional<Element> button = clickable(run.browser(), locator);
        if (!button) return false;
        if (!run.job.is_edit_mode() && !is_announced) run.announce_submission();
        is_announced = true;
        run.submission_unproven = true;
        try {
            run.click(*button);
        } catch (const webdriver::WebDriverError& error) {
            run.submission_unproven = !run.is_not_yet(error);
            throw;
        }
        return true;
    });
}

void publish(RunContext& run) {
    run.log.emit_progress(98, u"Publishing..."_s, {{"action", json::from_text(run.job.submit_action)}});
    const Locator publish_button = Locator::id(u"submit-button"_s);
    scroll_to(run, publish_button, u"The publish button"_s);
    run.click(publish_button, u"The publish button"_s);
    console::print(u"    - Clicked initial 'Publish' button."_s);
    submit(run, Locator::css(u"div.modal-footer button.btn-primary.btn-submit"_s), u"The confirmation of publishing"_s);
    console::print(u"    - Clicked final 'Publish' confirmation."_s);
    run.wait_clickable(Locator::css(u"button#redirect-manage"_s), u"The end of the product creation"_s,
                       proof_seconds(run));
    console::print(u"    - 'Creating products' process complete."_s);
}

/// Whether the page's save requests since the last clearing went through. None yet gives nothing.
enum class SaveRequests { None, Refused, Accepted };

SaveRequests save_requests(RunContext& run) {
    const Json states = run.browser().execute_script(
        u"return performance.getEntriesByType('resource')"
        u".filter(entry => ['fetch', 'xmlhttprequest'].includes(entry.initiatorType))"
        u".map(entry => entry.responseStatus);"_s);
    if (states.empty()) return SaveRequests::None;
    const bool accepted = std::ranges::any_of(
        states, [](const Json& status) { return status.is_number() && status > 0 && status < 400; });
    return accepted ? SaveRequests::Accepted : SaveRequests::Refused;
}

/// Whether saving will show in the browser's address. One that says "/edit" already proves nothing; a marketplace may
/// give it to a new design early.
bool address_will_tell(RunContext& run) {
    return !run.job.is_edit_mode() && !run.browser().current_url().contains(u"/edit");
}

/// Without an address to tell, only the page's save request proves anything.
void wait_for_saved_design(RunContext& run) {
    try {
        run.wait_for(u"The answer to the save request"_s,
                     [&run] { return save_requests(run) == SaveRequests::Accepted; });
        run.submission_unproven = false;
    } catch (const webdriver::WaitTimeout&) {
        const bool refused = save_requests(run) == SaveRequests::Refused;
        run.submission_unproven = false;
        if (refused) throw;
    }
    // A cancel that comes now is too late to change the outcome.
    run.attempt({}, [&run] { run.delay_with_safety(1.0); });
}

void wait_for_new_address(RunContext& run) {
    run.wait_for(
        u"The saved design's address"_s,
        [&run] {
            const QString address = run.browser().current_url();
            if (!address.contains(u"/edit")) return false;
            if (const QString edit_url = steps::proven_edit_url(address); !edit_url.isNull())
                run.job.edit_url = edit_url;
            return true;
        },
        proof_seconds(run));
}

void save_draft(RunContext& run) {
    run.log.emit_progress(98, u"Saving Draft..."_s, {{"action", json::from_text(run.job.submit_action)}});
    const Locator draft_button = Locator::id(u"draft-button"_s);
    scroll_to(run, draft_button, u"The draft button"_s);
    const bool gets_address = address_will_tell(run);
    if (!gets_address) run.browser().execute_script(u"performance.clearResourceTimings();"_s);
    submit(run, draft_button, u"The draft button"_s);
    console::print(u"    - Clicked 'Save Draft' button."_s);
    if (gets_address)
        wait_for_new_address(run);
    else
        wait_for_saved_design(run);
    console::print(u"    - Confirmed draft saved and URL updated."_s);
}

}  // namespace

namespace steps {

Submission handle_final_submission(RunContext& run) {
    run.check_cancelled();
    const bool publishes = run.job.publishes();
    const QString failed_action = publishes ? u"Publish"_s : u"Draft"_s;
    const bool success =
        run.attempt(u"    - WARNING: Failed during final submission ('%1'). Error: "_s.arg(failed_action), [&] {
            if (publishes)
                publish(run);
            else
                save_draft(run);
            run.submission_unproven = false;
        });
    return {success, publishes ? u"Publish"_s : u"Save Draft"_s};
}

}  // namespace steps
