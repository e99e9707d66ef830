#include "automation/steps/submission.h"

#include "automation/plain_reason.h"
#include "automation/run_context.h"
#include "automation/steps/listing_fields.h"
#include "automation/steps/page_messages.h"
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

const Locator PUBLISH_BUTTON = Locator::id(u"submit-button"_s);

/// A page that tries again does so within this time.
constexpr std::chrono::seconds TIME_TO_REPEAT{5};
/// One request may follow the other.
constexpr std::chrono::seconds TIME_TO_FOLLOW{1};

void scroll_to(RunContext& run, const Locator& locator, const QString& name) {
    run.scroll_to(run.wait_clickable(locator, name, run.seconds_after_upload()));
    run.delay_with_safety(1.0);
}

/// The way from the last click to the proof that the design has arrived.
class Submitter {
public:
    Submitter(RunContext& run, const std::function<void()>& before_click) : run_(run), before_click_(before_click) {}

    void publish();
    void save_draft();

    void describe(steps::Submission& submission) const;
    void find_edit_url(steps::Submission& submission) const;

private:
    using Clock = std::chrono::steady_clock;

    RequestWatch submit(const Locator& locator, const QString& name);
    bool has_had_time() const;
    bool is_idle() const;
    void give_up_if_ignored(const RequestWatch& requests);
    bool has_arrived_unseen(const RequestWatch& requests, bool shows_sign);
    void give_up_if_failed(const SubmissionAnswer& answer);
    template <typename Sign>
    void wait_for_arrival(const RequestWatch& requests, const QString& name, const Sign& is_shown,
                          std::optional<std::chrono::seconds> quiet_time);
    bool is_created(const RequestWatch& requests, const SubmissionAnswer& answer);
    void wait_for_new_design(const RequestWatch& requests, const QString& page);

    RunContext& run_;
    const std::function<void()>& before_click_;
    FailureKind failure_ = FailureKind::Failed;
    bool has_clicked_ = false;
    std::optional<Clock::time_point> clicked_;  ///< latest, with nothing to wait for but the page
    bool was_refused_ = false;
    bool was_ignored_ = false;
    bool is_page_hasty_ = false;
    bool rests_on_address_ = false;
    bool is_on_overview_ = false;
    QString edit_url_ = run_.job.design.edit_url;
    QSet<QString> older_designs_;  ///< that the page named before the last click
    QStringList titles_;           ///< that it showed then
};

void Submitter::describe(steps::Submission& submission) const {
    submission.failure = failure_;
    submission.was_clicked = has_clicked_;
    submission.was_refused = was_refused_;
    submission.was_ignored = was_ignored_;
    submission.rests_on_address = rests_on_address_;
    submission.had_address = !run_.early_address.isEmpty();
}

void Submitter::find_edit_url(steps::Submission& submission) const {
    submission.is_edit_url_guessed = is_on_overview_;
    submission.edit_url = is_on_overview_ ? steps::listed_design(run_, titles_)
                                          : steps::resolve_result_edit_url(run_, edit_url_, older_designs_);
    // What looked like the overview may only have been on the way to the design.
    if (is_on_overview_ && submission.edit_url.isEmpty())
        submission.edit_url = steps::resolve_result_edit_url(run_, {}, older_designs_);
}

/// The last click, with all that the page sends from then on. Only a click that did not reach its button is made again.
RequestWatch Submitter::submit(const Locator& locator, const QString& name) {
    const auto click = [&]() -> std::optional<RequestWatch> {
        const std::optional<Element> button = clickable(run_.browser(), locator);
        if (!button) {
            // A page that finds fault with an entry may say so in place of the last question.
            if (clicked_ && is_idle()) throw std::runtime_error((name + u" did not appear."_s).toStdString());
            return std::nullopt;
        }
        if (!run_.job.is_edit_mode()) {
            older_designs_ = steps::linked_designs(run_);
            titles_ = steps::shown_titles(run_);
        }
        before_click_();
        const RequestWatch requests(run_);
        failure_ = FailureKind::MaybeSubmitted;
        has_clicked_ = true;
        try {
            run_.click(*button);
        } catch (const webdriver::WebDriverError& error) {
            // The click itself may have opened a message box, so it isn't made again then.
            if (error.code() == u"unexpected alert open") throw std::runtime_error(error.what());
            if (error.is_page_left()) return requests;
            has_clicked_ = !run_.is_not_yet(error);
            if (!has_clicked_) failure_ = FailureKind::Failed;
            throw;
        }
        return requests;
    };
    const RequestWatch requests = *run_.wait_for(name, click, run_.seconds_after_upload());
    clicked_ = Clock::now();
    return requests;
}

/// As much as any step of a page gets.
bool Submitter::has_had_time() const {
    return Clock::now() - *clicked_ >= std::chrono::seconds(run_.job.settings.default_timeout_sec);
}

/// Whether the page has left it at the latest click. One that still sends its artwork, or asks the marketplace
/// something first, goes on later.
bool Submitter::is_idle() const {
    if (!has_had_time()) return false;
    const QList<PageRequest> requests = RequestWatch::all_of_page(run_);
    // Where nobody has seen the artwork go, it may still be on its way, and the listing may go unseen, too.
    if (run_.has_sent_file() && std::ranges::none_of(requests, &PageRequest::sends_file)) return false;
    return std::ranges::none_of(requests, [this](const PageRequest& request) {
        const std::chrono::seconds limit(run_.job.settings.default_timeout_sec);
        if (request.sends_file()) return !request.status || request.age < limit;
        const bool is_new = request.age < Clock::now() - *clicked_ && endpoints::is_marketplace(request.address);
        return is_new && (!request.status || request.age < TIME_TO_REPEAT);
    });
}

/// A page that finds fault with an entry says so and sends nothing.
void Submitter::give_up_if_ignored(const RequestWatch& requests) {
    // The listing may also go to another host.
    if (std::ranges::any_of(requests.requests(), &PageRequest::carries_title) || !is_idle()) return;
    steps::end_if_shut_out(run_);
    // One that says nothing may be sending a new design where nobody sees it, which must not go online twice.
    if (!run_.job.is_edit_mode() && steps::page_messages(run_).isEmpty()) return;
    was_ignored_ = true;
    // A site that keeps a new draft by itself may find nothing left to save.
    const bool may_be_saved = !run_.job.is_edit_mode() && !run_.job.publishes() && !run_.early_address.isEmpty();
    if (!may_be_saved) failure_ = FailureKind::Failed;
    throw std::runtime_error("The page has sent nothing to the marketplace.");
}

/// Whether a page that seems to have sent nothing has done it in a way that cannot be watched. That has to do where the
/// page shows no other sign.
bool Submitter::has_arrived_unseen(const RequestWatch& requests, bool shows_sign) {
    if (!has_had_time()) return false;
    const bool has_missed_any = requests.has_missed_any();
    if (!has_missed_any) give_up_if_ignored(requests);
    if (!has_missed_any || shows_sign) return false;
    steps::end_if_shut_out(run_);
    return true;
}

/// Ends the wait for a proof that will not come: the marketplace has not taken the design, and the page leaves it so.
void Submitter::give_up_if_failed(const SubmissionAnswer& answer) {
    if (!answer.is_failure() || !answer.is_quiet_for(TIME_TO_REPEAT)) return;
    if (answer.kind() == SubmissionAnswer::Lost) throw std::runtime_error("The connection to the marketplace broke.");
    if (answer.kind() == SubmissionAnswer::ServerError) {
        failure_ = FailureKind::ServerTrouble;
        throw std::runtime_error("The marketplace answered with a server error.");
    }
    steps::end_if_shut_out(run_);
    was_refused_ = true;
    // What may have gone online must not go there twice; a draft that is saved again does no harm.
    const bool is_harmless = run_.job.is_edit_mode() && !run_.job.publishes();
    const bool is_certain = run_.job.is_edit_mode() || answer.is_to_listing();
    if ((answer.kind() == SubmissionAnswer::Refused && is_certain) || is_harmless) failure_ = FailureKind::Failed;
    throw std::runtime_error(answer.kind() == SubmissionAnswer::Refused
                                 ? "The marketplace refused it."
                                 : "The marketplace's answer does not say that it took it.");
}

/// Waits until the design has arrived: until the page shows it, or where `quiet_time` is given, until what the page
/// sent was accepted and nothing followed for so long. Creating products takes the site a while, and giving up early
/// would invite a second try, and a second design.
template <typename Sign>
void Submitter::wait_for_arrival(const RequestWatch& requests, const QString& name, const Sign& is_shown,
                                 std::optional<std::chrono::seconds> quiet_time) {
    const int limit = std::max(run_.job.settings.default_timeout_sec, run_.job.settings.upload_timeout_sec);
    const auto has_arrived = [&] {
        const SubmissionAnswer answer(requests.requests());
        if (is_shown(answer)) return true;
        if (answer.kind() == SubmissionAnswer::None)
            return has_arrived_unseen(requests, !quiet_time || run_.job.publishes());
        // Beside what creates a new design, a page may send much that matters to nobody.
        if (quiet_time || !answer.has_accepted_any()) give_up_if_failed(answer);
        return quiet_time && answer.kind() == SubmissionAnswer::Accepted && answer.is_quiet_for(*quiet_time);
    };
    run_.wait_for(name, has_arrived, limit);
}

/// The page's own sign counts. But one that shows it before there is an answer, or even before it has sent anything,
/// doesn't know how the publication ends.
bool Submitter::is_created(const RequestWatch& requests, const SubmissionAnswer& answer) {
    const QList<Element> buttons = run_.browser().find_elements(Locator::css(u"button#redirect-manage"_s));
    const bool is_shown = std::ranges::any_of(
        buttons, [](const Element& button) { return button.is_displayed() && button.is_enabled(); });
    if (!is_shown) return false;
    if (!answer.is_to_listing()) {
        is_page_hasty_ = true;
        return has_had_time() || requests.has_missed_any();
    }
    const bool is_awaited = answer.kind() == SubmissionAnswer::Awaited;
    is_page_hasty_ |= is_awaited;
    const bool is_judged_by_page = answer.kind() == SubmissionAnswer::Unclear && !is_page_hasty_;
    return !is_awaited && (answer.has_accepted_any() || is_judged_by_page);
}

void Submitter::publish() {
    run_.log.emit_progress(98, u"Publishing..."_s, {{"action", json::from_text(run_.job.submit_action)}});
    scroll_to(run_, PUBLISH_BUTTON, u"The publish button"_s);
    run_.click(PUBLISH_BUTTON, u"The publish button"_s);
    clicked_ = Clock::now();
    console::print(u"    - Clicked initial 'Publish' button."_s);
    const RequestWatch requests =
        submit(Locator::css(u"div.modal-footer button.btn-primary.btn-submit"_s), u"The confirmation of publishing"_s);
    console::print(u"    - Clicked final 'Publish' confirmation."_s);
    wait_for_arrival(
        requests, u"The end of the product creation"_s,
        [&](const SubmissionAnswer& answer) { return is_created(requests, answer); },
        run_.job.is_edit_mode() ? std::optional(TIME_TO_REPEAT) : std::nullopt);
    console::print(u"    - 'Creating products' process complete."_s);
}

/// A saved design gets an address of its own, or the site goes on to its overview. As a site may show the address
/// before it saves, the answer counts where it is to be seen.
void Submitter::wait_for_new_design(const RequestWatch& requests, const QString& page) {
    std::optional<Clock::time_point> shown_since;
    const auto is_saved = [&](const SubmissionAnswer& answer) {
        const bool is_accepted = answer.is_to_listing() && answer.kind() == SubmissionAnswer::Accepted;
        const QString address = run_.browser().current_url();
        if (!address.contains(u"/edit")) return is_on_overview_ = is_accepted && address != page;
        if (const QString edit_url = steps::proven_edit_url(address); !edit_url.isNull()) edit_url_ = edit_url;
        if (!shown_since) shown_since = Clock::now();
        rests_on_address_ = !answer.is_to_listing() && Clock::now() - *shown_since >= TIME_TO_FOLLOW;
        return is_accepted || rests_on_address_;
    };
    wait_for_arrival(requests, u"The saved design's address"_s, is_saved, std::nullopt);
}

void Submitter::save_draft() {
    run_.log.emit_progress(98, u"Saving Draft..."_s, {{"action", json::from_text(run_.job.submit_action)}});
    const Locator draft_button = Locator::id(u"draft-button"_s);
    scroll_to(run_, draft_button, u"The draft button"_s);
    const QString page = run_.browser().current_url();
    const RequestWatch requests = submit(draft_button, u"The draft button"_s);
    console::print(u"    - Clicked 'Save Draft' button."_s);
    // An address that says "/edit" already tells nothing; a marketplace may give it to a new design early.
    if (run_.job.is_edit_mode() || page.contains(u"/edit"))
        wait_for_arrival(
            requests, u"The answer to the save request"_s, [](const SubmissionAnswer&) { return false; },
            TIME_TO_FOLLOW);
    else
        wait_for_new_design(requests, page);
    console::print(u"    - Confirmed draft saved and URL updated."_s);
}

/// Some pages have both of their buttons off as long as nothing differs from what they have saved. They may also be off
/// for a moment, or until a file has arrived.
bool offers_no_save(RunContext& run) {
    constexpr int SECONDS_TO_NOTICE = 3;
    constexpr auto IS_ANY_ON = R"(
        const buttons = ['draft-button', 'submit-button'].map(id => document.getElementById(id));
        return buttons.some(button => !button?.disabled);
    )";
    const auto is_any_on = [&] { return run.browser().read_with_script(QString::fromLatin1(IS_ANY_ON)) == Json(true); };
    return run.job.is_edit_mode() && !is_any_on() && !run.attempt_quietly(u"The page offers no save"_s, [&] {
        run.wait_for(u"A button to save"_s, is_any_on, std::max(SECONDS_TO_NOTICE, run.seconds_after_upload()));
    });
}

}  // namespace

namespace steps {

Submission handle_final_submission(RunContext& run, const std::function<void()>& before_click,
                                   const std::function<bool()>& has_changes) {
    run.check_cancelled();
    const bool publishes = run.job.publishes();
    Submitter submitter(run, before_click);
    Submission submission;
    submission.action = publishes ? u"Publish"_s : u"Save Draft"_s;
    // A form that finds fault with an entry has its buttons off, too. And what is entered again may turn them on.
    submission.has_no_changes = offers_no_save(run) && !has_changes() && offers_no_save(run);
    if (submission.has_no_changes) return submission;
    const QString problem = publishes ? u"Could not publish"_s : u"Could not save the draft"_s;
    try {
        submission.success = run.attempt_quietly(problem, [&] {
            try {
                if (publishes)
                    submitter.publish();
                else
                    submitter.save_draft();
            } catch (const std::exception& error) {
                submission.problem = problem + u": "_s + plain_reason(error);
                throw;
            }
        });
    } catch (const RunFailedError&) {
        // A cancel may be the reason, and what the last click did must not be lost by it.
        if (!run.is_cancelled()) throw;
    }
    submitter.describe(submission);
    if (submission.success || (submission.was_clicked && !run.is_cancelled())) submitter.find_edit_url(submission);
    return submission;
}

bool is_publishing_closed(RunContext& run) {
    if (!run.job.publishes()) return false;
    const std::optional<Element> button = visible(run.browser(), PUBLISH_BUTTON);
    return button && !button->is_enabled();
}

}  // namespace steps
