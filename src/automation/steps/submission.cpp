#include "automation/steps/submission.h"

#include "automation/run_context.h"
#include "automation/steps/sign_in.h"
#include "automation/submission_answer.h"
#include "foundation/console.h"
#include "foundation/endpoints.h"
#include "webdriver/error.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using webdriver::Element;
using webdriver::Locator;

namespace {

/// A page that tries again does so within this time.
constexpr std::chrono::seconds TIME_TO_REPEAT{5};
/// One request may follow the other.
constexpr std::chrono::seconds TIME_TO_FOLLOW{1};

void scroll_to(RunContext& run, const Locator& locator, const QString& name) {
    run.scroll_to(run.wait_clickable(locator, name, run.seconds_after_upload()));
    run.delay_with_safety(1.0);
}

/// The last click, with all that the page sends from then on. Only a click that did not reach its button is made again.
RequestWatch submit(RunContext& run, const Locator& locator, const QString& name) {
    bool is_announced = false;
    const auto click = [&]() -> std::optional<RequestWatch> {
        const std::optional<Element> button = clickable(run.browser(), locator);
        if (!button) return std::nullopt;
        if (!run.job.is_edit_mode() && !is_announced) {
            run.known_designs = steps::linked_designs(run);
            run.announce_submission();
        }
        is_announced = true;
        run.check_requirements();
        const RequestWatch requests(run);
        run.after_timeout = {};
        run.failure_kind = FailureKind::MaybeSubmitted;
        try {
            run.click(*button);
        } catch (const webdriver::WebDriverError& error) {
            // The click itself may have opened a message box, so it isn't made again then.
            if (error.code() == u"unexpected alert open") throw std::runtime_error(error.what());
            if (run.is_not_yet(error)) run.failure_kind = FailureKind::Failed;
            throw;
        }
        return requests;
    };
    return *run.wait_for(name, click, run.seconds_after_upload());
}

/// Ends the wait for a proof that will not come: the marketplace has not taken the design, and the page leaves it so.
void give_up_if_failed(RunContext& run, const SubmissionAnswer& answer) {
    if (!answer.is_failure() || !answer.is_quiet_for(TIME_TO_REPEAT)) return;
    if (answer.kind() == SubmissionAnswer::Lost) throw std::runtime_error("The connection to the marketplace broke.");
    const bool is_refused = answer.kind() == SubmissionAnswer::Refused;
    if (is_refused) steps::end_if_shut_out(run);
    run.failure_kind = is_refused ? FailureKind::Failed : FailureKind::ServerTrouble;
    throw std::runtime_error(is_refused ? "The marketplace refused it."
                                        : "The marketplace answered with a server error.");
}

/// Waits until the design has arrived: until the page shows it, or where `quiet_time` is given, until what the page
/// sent was accepted and nothing followed for so long. Creating products takes the site a while, and giving up early
/// would invite a second try, and a second design.
template <typename Sign>
void wait_for_arrival(RunContext& run, const RequestWatch& requests, const QString& name, const Sign& is_shown,
                      std::optional<std::chrono::seconds> quiet_time) {
    const int limit = std::max(run.job.settings.default_timeout_sec, run.job.settings.upload_timeout_sec);
    const auto has_arrived = [&] {
        const SubmissionAnswer answer(requests.requests(), endpoints::base_host());
        if (is_shown(answer)) return true;
        // Beside what creates a new design, a page may send much that matters to nobody.
        if (quiet_time || !answer.has_accepted_any()) give_up_if_failed(run, answer);
        return quiet_time && answer.kind() == SubmissionAnswer::Accepted && answer.is_quiet_for(*quiet_time);
    };
    run.wait_for(name, has_arrived, limit);
}

void publish(RunContext& run) {
    run.log.emit_progress(98, u"Publishing..."_s, {{"action", json::from_text(run.job.submit_action)}});
    const Locator publish_button = Locator::id(u"submit-button"_s);
    scroll_to(run, publish_button, u"The publish button"_s);
    run.click(publish_button, u"The publish button"_s);
    console::print(u"    - Clicked initial 'Publish' button."_s);
    const RequestWatch requests = submit(run, Locator::css(u"div.modal-footer button.btn-primary.btn-submit"_s),
                                         u"The confirmation of publishing"_s);
    console::print(u"    - Clicked final 'Publish' confirmation."_s);
    const Locator end_button = Locator::css(u"button#redirect-manage"_s);
    const auto is_created = [&](const SubmissionAnswer&) {
        return std::ranges::any_of(run.browser().find_elements(end_button),
                                   [](const Element& button) { return button.is_displayed() && button.is_enabled(); });
    };
    wait_for_arrival(run, requests, u"The end of the product creation"_s, is_created,
                     run.job.is_edit_mode() ? std::optional(TIME_TO_REPEAT) : std::nullopt);
    console::print(u"    - 'Creating products' process complete."_s);
}

/// Whether saving will show in the browser's address. One that says "/edit" already proves nothing; a marketplace may
/// give it to a new design early.
bool address_will_tell(RunContext& run) {
    return !run.job.is_edit_mode() && !run.browser().current_url().contains(u"/edit");
}

void wait_for_new_address(RunContext& run, const RequestWatch& requests) {
    const auto is_new = [&run](const SubmissionAnswer&) {
        const QString address = run.browser().current_url();
        if (!address.contains(u"/edit")) return false;
        if (const QString edit_url = steps::proven_edit_url(address); !edit_url.isNull()) run.job.edit_url = edit_url;
        return true;
    };
    wait_for_arrival(run, requests, u"The saved design's address"_s, is_new, std::nullopt);
}

void wait_for_answer(RunContext& run, const RequestWatch& requests) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + std::chrono::seconds(run.job.settings.default_timeout_sec);
    const auto sends_nothing = [&run, &requests, end](const SubmissionAnswer& answer) {
        if (answer.kind() != SubmissionAnswer::None || Clock::now() < end) return false;
        steps::end_if_shut_out(run);
        if (requests.has_missed_any()) return true;
        // A page that finds fault with an entry says so and saves nothing.
        if (run.job.is_edit_mode()) run.failure_kind = FailureKind::Failed;
        throw std::runtime_error("The page has sent nothing to the marketplace.");
    };
    wait_for_arrival(run, requests, u"The answer to the save request"_s, sends_nothing, TIME_TO_FOLLOW);
}

void save_draft(RunContext& run) {
    run.log.emit_progress(98, u"Saving Draft..."_s, {{"action", json::from_text(run.job.submit_action)}});
    const Locator draft_button = Locator::id(u"draft-button"_s);
    scroll_to(run, draft_button, u"The draft button"_s);
    const bool gets_address = address_will_tell(run);
    const RequestWatch requests = submit(run, draft_button, u"The draft button"_s);
    console::print(u"    - Clicked 'Save Draft' button."_s);
    if (gets_address)
        wait_for_new_address(run, requests);
    else
        wait_for_answer(run, requests);
    console::print(u"    - Confirmed draft saved and URL updated."_s);
}

}  // namespace

namespace steps {

Submission handle_final_submission(RunContext& run) {
    run.check_cancelled();
    const bool publishes = run.job.publishes();
    const bool success = run.attempt(publishes ? u"Could not publish"_s : u"Could not save the draft"_s, [&] {
        if (publishes)
            publish(run);
        else
            save_draft(run);
    });
    return {success, publishes ? u"Publish"_s : u"Save Draft"_s};
}

}  // namespace steps
