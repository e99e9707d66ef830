#include "automation/automation_worker.h"

#include "automation/design/sent_listing_update.h"
#include "automation/run/plain_reason.h"
#include "automation/run/run_context.h"
#include "automation/run/run_start.h"
#include "automation/steps/artwork_upload.h"
#include "automation/steps/autosaved_draft.h"
#include "automation/steps/listing_fields.h"
#include "automation/steps/listing_form.h"
#include "automation/steps/navigation.h"
#include "automation/steps/page_messages.h"
#include "automation/steps/product_details.h"
#include "automation/steps/product_selection.h"
#include "automation/steps/saved_design.h"
#include "automation/steps/submission.h"
#include "automation/submission/request_watch.h"
#include "automation/submission_outcome.h"
#include "catalog/product_data.h"
#include "foundation/background_task.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"
#include "foundation/normalize.h"
#include "foundation/text.h"
#include "store/artwork/artwork.h"
#include "store/records/run_notices.h"
#include "webdriver/error.h"

#include <QFile>
#include <QFileInfo>
#include <QThread>

#include <algorithm>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr std::chrono::seconds LONGEST_HOLD{10};
constexpr int SECONDS_TO_LOOK = 10;  ///< for each part of a saved design's page
constexpr int SECONDS_TO_END = 20;   ///< for a publication whose design was looked at already
constexpr auto USER_CANCELLED = "Automation was cancelled by the user.";

Json last_50(const QString& path) { return path.isEmpty() ? Json() : json::from_text(text::last(path, 50)); }

/// What has become of the listing as far as the marketplace's answer tells. To a correction it may say no in words that
/// nobody knows: only the end of publishing, or a look, proves that one.
CardStatus answered_status(const SubmissionVerdict& verdict, bool is_edit) {
    const bool is_proven = is_edit ? verdict.has_ended : !verdict.rests_on_address;
    if (verdict.has_arrived() && is_proven) return CardStatus::Success;
    return !verdict.has_arrived() && verdict.failure == FailureKind::Failed ? CardStatus::Failed : CardStatus::Unproven;
}

/// The page that has published it, or the whole browser, may have gone by now.
bool comes_to_end(RunContext& run) {
    try {
        return run.wait_for(
            u"The end of publishing"_s, [&run] { return steps::shows_end_of_publishing(run); }, SECONDS_TO_END);
    } catch (const std::exception&) {
        return false;
    }
}

}  // namespace

DivavAutomationWorker::DivavAutomationWorker(std::shared_ptr<BrowserSession> driver, CardJob job,
                                             std::shared_ptr<const RunPause> pause)
    : signals_(make_signals<AutomationWorkerSignals>()),
      job_(std::move(job)),
      driver_(std::move(driver)),
      control_(std::move(pause)) {
    job_.design.edit_url = normalize_edit_url(job_.design.edit_url);
    job_.settings = job_.settings.normalized();

    Json keys = Json::array();
    if (job_.template_data)
        for (const auto& [key, value] : job_.template_data->json().items()) keys.push_back(key);
    const Json image = short_image_path();
    RunLog(is_edit_mode(), {})
        .log(u"INFO"_s, u"Automation worker initialized for listing #%1"_s.arg(job_.card_number),
             {{"image_path", image.is_null() ? Json("N/A") : image},
              {"submit_action", json::from_text(job_.submit_action)},
              {"amazon_email", json::from_text(text::mask_email(job_.amazon_email))},
              {"edit_url", json::from_text(job_.edit_url_for_log())},
              {"is_edit_mode", is_edit_mode()},
              {"use_marketplace_translation", job_.use_marketplace_translation},
              {"template_data_keys", keys},
              {"secondary_image_path", last_50(job_.secondary_image_path)}});
}

Json DivavAutomationWorker::short_image_path() const { return last_50(job_.image_path); }

void DivavAutomationWorker::run() {
    RunContext context(job_, driver_, control_, [this](int percentage, const QString& message) {
        emit signals_->progress(percentage, message);
    });
    context.log.on_warning = [this](const QString& text) { emit signals_->warning(text); };
    const Outcome outcome = find_outcome(context);
    const auto* const success = std::get_if<Success>(&outcome);
    if (success)
        emit signals_->finished(success->message, success->action, success->edit_url);
    else
        report_failure(context, std::get<Failure>(outcome));
    log_failures([&] {
        clean_up(context, success && !success->edit_url.isEmpty() ? success->edit_url : job_.edit_url_for_log());
    });
}

/// The queue waits for a report, so whatever is thrown becomes one.
DivavAutomationWorker::Outcome DivavAutomationWorker::find_outcome(RunContext& run) {
    try {
        try {
            return take_card_through(run);
        } catch (const std::exception& error) {
            return explain(run, error);
        }
    } catch (...) {
        log_exception(u"the automation worker"_s);
        return Failure{FailureKind::Failed, u"An unexpected error occurred."_s};
    }
}

void DivavAutomationWorker::report_failure(RunContext& run, const Failure& failure) {
    // Where this fails, the report follows all the same.
    log_failures([&] {
        const QString draft = is_unproven(failure.kind) ? QString() : steps::find_early_draft(run);
        if (!draft.isNull()) emit signals_->found_early_draft(draft);
    });
    emit signals_->error(failure.kind, failure.message);
}

/// The whole road of a card.
DivavAutomationWorker::Outcome DivavAutomationWorker::take_card_through(RunContext& run) {
    announce();
    report_start(run, short_image_path());
    steps::require_artwork(run);
    require_country();
    if (driver_) prepare_browser(run);
    return steps::on_design_page(run, [&](steps::DesignPage& page) { return enter_listing(run, page); });
}

/// From the opened page to the submitted design.
DivavAutomationWorker::Outcome DivavAutomationWorker::enter_listing(RunContext& run, steps::DesignPage& page) {
    steps::upload_primary_artwork(run, page);

    EnteredListing entered{.artwork = artwork::file_mark(job_.image_path)};
    QStringList markets = ProductData::ALL_MARKETS().keys();
    if (job_.template_data) {
        entered.products = steps::apply_product_details(run, steps::select_products(run, page));
        markets = job_.template_data->enabled_markets();
    } else {
        run.log.emit_progress(85, u"Using default saved products..."_s,
                              {{"step", "product_selection"}, {"template", false}});
    }

    run.check_cancelled();
    const bool translates = steps::handle_translation_option(run, markets);
    run.check_cancelled();
    entered.texts = steps::handle_listings(run, page, markets, translates);
    entered.is_translated = translates;
    steps::ensure_products(run, entered.products);
    return submit(run, page, entered);
}

/// What nobody can buy needs no publication. A draft can still get its countries.
void DivavAutomationWorker::require_country() const {
    if (!is_edit_mode() && job_.publishes() && job_.template_data && job_.template_data->enabled_markets().isEmpty())
        throw RunFailedError(NO_COUNTRY);
}

void DivavAutomationWorker::announce() {
    const QString thread = QThread::currentThread()->objectName();
    const QString thread_id = QString::number(reinterpret_cast<quintptr>(QThread::currentThreadId()));
    control_.set_thread(thread + u':' + thread_id);
    console::print(u"[DEBUG] Worker thread %1 (id=%2) starting run for image '%3'."_s.arg(
        thread, thread_id, job_.image_path.isEmpty() ? u"N/A"_s : QFileInfo(job_.image_path).fileName()));
}

void DivavAutomationWorker::prepare_browser(RunContext& run) {
    const std::chrono::milliseconds page_load_timeout(job_.settings.page_load_timeout_ms);
    run.browser().set_stop_token(control_.stop_token());
    // The browser itself tells of a page that doesn't load; only one that says nothing at all is given up.
    run.browser().set_request_deadline(std::max<std::chrono::milliseconds>(page_load_timeout + 10s, 120s));
    run.attempt_quietly(u"Could not set the time that a page may load"_s,
                        [&] { run.browser().set_page_load_timeout(page_load_timeout); });
    run.attempt_quietly(u"Could not watch the pages from their start"_s,
                        [&] { RequestWatch::see_all_from_the_start(run); });
}

DivavAutomationWorker::Outcome DivavAutomationWorker::submit(RunContext& run, steps::DesignPage& page,
                                                             const EnteredListing& entered) {
    // If all goes well. The program may end before somebody has looked.
    emit signals_->sent(after_submission(job_, run.plan, entered), true);
    bool is_announced = false;
    const auto before_click = [&] {
        if (!is_announced)
            wait_until_noted(run, [this](const SubmissionHold& hold) { emit signals_->about_to_submit(hold); });
        is_announced = true;
        page.check();
        steps::require_products(run, entered.products);
        steps::ensure_texts(run, entered.texts);
        page.let_go();
        steps::keep_texts_until_click(run, entered.texts);
    };
    const auto has_changes = [&] {
        page.check();
        steps::ensure_texts(run, entered.texts);
        steps::require_products(run, entered.products);
        const bool is_unknown = !entered.products.products.isEmpty() && run.plan.before.markets.empty();
        return is_unknown || !changes(entered, run.plan.before).isEmpty();
    };
    const steps::Submission submission = steps::handle_final_submission(run, before_click, has_changes);
    if (submission.has_no_changes) return end_without_save(run, submission, entered);
    const DesignLook look = look_at(run, submission, entered);
    const std::optional<FailureKind> failure_kind = failure_of(submission, look);
    // What is there as it was sent has not failed, whatever it looked like.
    if (!submission.verdict.has_arrived() && (failure_kind || look.is_grave()) && !run.is_cancelled())
        run.log.warn(submission.problem);
    // What the page still shows as it was, the next run must be able to change.
    const bool is_old = look.finding == DesignLook::OldState && !look.is_explained_by(job_.lessons.ways);
    if (!failure_kind || submission.verdict.failure != FailureKind::Failed)
        emit signals_->sent(after_submission(job_, run.plan, entered, look.old_texts), !is_old);
    if (!failure_kind) return succeed(run, submission, look);
    try {
        run.check_cancelled();
    } catch (const OperationCancelledError& error) {
        return explain_cancellation(run, error.reason(), *failure_kind);
    }
    page.explain_failure();
    Failure failure = fail_submission(run, *failure_kind);
    QString said = page.latest_message();
    // It may have said before what it finds fault with.
    if (said.isEmpty() && (submission.verdict.kind == SubmissionVerdict::Ignored || submission.verdict.needs_look))
        said = steps::page_messages(run).join(u' ');
    if (said.isEmpty()) return failure;
    if (!submission.was_clicked && steps::is_publishing_closed(run))
        return Failure{FailureKind::PublishingClosed,
                       u"The marketplace does not let it be published. It says: "_s + said};
    failure.message += u"\nThe marketplace says: "_s + said;
    return failure;
}

/// The page finds nothing to send. That is a success where the design is already what the run would make of it.
DivavAutomationWorker::Outcome DivavAutomationWorker::end_without_save(RunContext& run,
                                                                       const steps::Submission& submission,
                                                                       const EnteredListing& entered) {
    if (job_.design.sent_action != submission.action)
        throw RunFailedError(job_.publishes()
                                 ? u"Nothing has changed, so the marketplace does not let it be published."_s
                                 : u"Nothing has changed, so the marketplace does not save it as a draft."_s);
    const SentListing listing = after_submission(job_, run.plan, entered);
    const auto is_as_in = [&listing](const SentListing& other) {
        return other.typed == listing.typed && other.template_marks == listing.template_marks;
    };
    if (job_.design.tried && !is_as_in(*job_.design.tried) && is_as_in(job_.design.sent))
        throw RunFailedError(
            u"The marketplace shows the design as it was before your last change, which may still be on its way. Check "
            "it there later, or change a text, too."_s);
    emit signals_->sent(listing, true);
    steps::Submission unchanged = submission;
    unchanged.edit_url = job_.design.edit_url;
    unchanged.action = {};
    return succeed(run, unchanged, {.save = {is_edit_mode(), job_.publishes()}});
}

/// A store that can't be written keeps no design from the marketplace, so the wait has an end.
void DivavAutomationWorker::wait_until_noted(RunContext& run,
                                             const std::function<void(const SubmissionHold&)>& announce) const {
    std::weak_ptr<const void> wanted;
    {
        const SubmissionHold hold = std::make_shared<char>();
        wanted = hold;
        announce(hold);
    }
    const auto end = std::chrono::steady_clock::now() + LONGEST_HOLD;
    while (!wanted.expired() && std::chrono::steady_clock::now() < end) {
        run.check_cancelled();
        std::this_thread::sleep_for(5ms);
    }
}

/// The run's outcome is known without it: nothing that it meets may end the run otherwise.
DesignLook DivavAutomationWorker::look_at(RunContext& run, const steps::Submission& submission,
                                          const EnteredListing& entered) {
    const SaveKind save{is_edit_mode(), job_.publishes()};
    DesignLook look{.save = save};
    if (!submission.was_clicked) return look;
    try {
        if (submission.edit_url.isEmpty()) {
            look.reason = u"Its address is not known."_s;
        } else if (job_.lessons.unopened.contains(save.name())) {
            look.reason = u"Such designs could not be opened before."_s;
        } else {
            look = open_saved_design(run, submission, entered);
        }
    } catch (const std::exception& error) {
        look.reason = QString::fromUtf8(error.what());
    }
    if (look.finding == DesignLook::Broken || look.finding == DesignLook::NotOpened)
        run.log.log(u"INFO"_s, u"Nobody looked at the saved design"_s, {{"reason", json::from_text(look.reason)}});
    look.is_accepted = submission.verdict.has_arrived();
    // A page that has shown the end may go on to another one by itself.
    if (look.finding == DesignLook::OldState && save.publishes)
        look.has_ended = submission.verdict.has_ended || (look.is_accepted && comes_to_end(run));
    emit signals_->looked(look);
    return look;
}

DesignLook DivavAutomationWorker::open_saved_design(RunContext& run, const steps::Submission& submission,
                                                    const EnteredListing& entered) {
    const CardStatus status = answered_status(submission.verdict, is_edit_mode());
    const bool has_address = status == CardStatus::Success && !submission.is_edit_url_guessed;
    wait_until_noted(run, [&](const SubmissionHold& hold) {
        emit signals_->saved(status, submission.action, has_address ? submission.edit_url : QString(), hold);
    });
    run.log.emit_progress(99, u"Looking at the saved design..."_s, {{"step", "look"}});
    RunContext beside = run.beside(SECONDS_TO_LOOK);
    DesignLook look = steps::look_at_saved_design(beside, submission, entered, run.plan);
    if (!submission.is_edit_url_guessed || look.shows_title()) return look;
    return {.save = look.save, .reason = u"The address on the overview is that of another design."_s};
}

DivavAutomationWorker::Success DivavAutomationWorker::succeed(RunContext& run, const steps::Submission& submission,
                                                              const DesignLook& look) {
    // What is grave makes another status of it, which says the same.
    if (const QString text = look.text(); look.is_grave())
        run.log.log(u"WARNING"_s, text, {{"image_path", short_image_path()}});
    else if (!text.isEmpty())
        run.log.warn(text);
    if (const QString offers = run.plan.also_offered(); !offers.isEmpty())
        run.log.log(u"INFO"_s, u"Also offered"_s, {{"products", json::from_text(offers)}});
    const QString start = job_.template_data ? u"Template applied."_s : u"Automation complete."_s;
    const QString message = submission.action.isNull() ? u"The design was just so already."_s
                                                       : u"%1 '%2' was successful!"_s.arg(start, submission.action);
    run.log.log(u"SUCCESS"_s, u"Automation completed successfully"_s,
                {{"image_path", short_image_path()},
                 {"action_taken", json::from_text(submission.action)},
                 {"submit_action", json::from_text(job_.submit_action)},
                 {"final_message", json::from_text(message)}});
    run.log.emit_progress(100, u"Process finished."_s, {{"step", "completion"}});
    return {message, submission.action, proven_address(submission, look)};
}

DivavAutomationWorker::Failure DivavAutomationWorker::fail_submission(RunContext& run, FailureKind kind) {
    QString message = job_.template_data
                          ? u"Template applied, but final submission failed. Please check browser."_s
                          : u"Automation ran, but the final submission failed. Please check the browser for errors."_s;
    QString entry =
        job_.template_data ? u"Final submission failed after applying template"_s : u"Final submission failed"_s;
    if (is_unproven(kind)) {
        message = MAYBE_SUBMITTED;
        entry = u"Nobody saw what became of the final submission"_s;
    }
    run.log.log(u"ERROR"_s, entry,
                {{"image_path", short_image_path()},
                 {"submit_action", json::from_text(job_.submit_action)},
                 {"final_message", json::from_text(message)}});
    return {kind, message};
}

/// What the user reads of a run that an error ended, and what the log keeps of it.
DivavAutomationWorker::Failure DivavAutomationWorker::explain(RunContext& run, const std::exception& error) {
    const auto* const known = dynamic_cast<const RunFailedError*>(&error);
    if (!known) run.notice(error);
    const QString text = QString::fromUtf8(error.what());
    if (const auto* const cancelled = dynamic_cast<const OperationCancelledError*>(&error))
        return explain_cancellation(run, cancelled->reason(), FailureKind::Failed);
    // A command that fails after the cancel only shows that it took effect.
    if (run.is_cancelled()) return explain_cancellation(run, control_.cancel_reason(), FailureKind::Failed);

    Json details{{"image_path", short_image_path()}, {"error_message", json::from_text(text::first(text, 200))}};
    if (const auto* const failure = dynamic_cast<const webdriver::WebDriverError*>(&error))
        return explain_browser_error(run, *failure, details);
    details["submit_action"] = json::from_text(job_.submit_action);
    run.log.log(u"ERROR"_s, u"Unexpected error during automation"_s, details);
    if (known) return {known->kind(), text};
    log_exception(u"the automation worker"_s);
    return {FailureKind::Failed, u"An unexpected error occurred: "_s + text};
}

DivavAutomationWorker::Failure DivavAutomationWorker::explain_browser_error(RunContext& run,
                                                                            const webdriver::WebDriverError& error,
                                                                            Json details) {
    details["exception_type"] = json::from_text(error.code());
    try {
        details["driver_current_url"] = json::from_text(run.browser().current_url());
    } catch (const std::exception&) {
        details["driver_current_url"] = "unavailable";
    }
    run.log.log(u"ERROR"_s, u"WebDriver error during automation"_s, details);
    if (error.code() == u"timeout")
        return {FailureKind::Failed, u"The marketplace's page did not load within %1 seconds."_s.arg(
                                         job_.settings.page_load_timeout_ms / 1000)};
    return {FailureKind::Failed, plain_reason(error)};
}

DivavAutomationWorker::Failure DivavAutomationWorker::explain_cancellation(RunContext& run, const QString& reason,
                                                                           FailureKind kind) {
    run.log.log(u"WARNING"_s, u"Automation cancelled by user"_s,
                {{"image_path", short_image_path()}, {"cancellation_message", json::from_text(reason)}});
    console::print(u"[AUTOMATION] Worker caught OperationCancelledError: "_s + reason);
    request_driver_shutdown();
    console::print(u"[AUTOMATION] Browser shutdown requested due to cancellation."_s);
    if (is_unproven(kind)) return {kind, MAYBE_SUBMITTED};
    return {FailureKind::Cancelled, reason};
}

void DivavAutomationWorker::clean_up(RunContext& run, const QString& edit_url) {
    run.log.log(u"INFO"_s, u"Automation worker execution finished"_s,
                {{"image_path", short_image_path()},
                 {"was_cancelled", run.is_cancelled()},
                 {"submit_action", json::from_text(job_.submit_action)},
                 {"edit_url", json::from_text(edit_url)}});
    // Sellers who find a run slow can shorten these in the settings.
    console::print(u"[INFO] The pauses between the steps took %1 seconds."_s.arg(run.seconds_slept(), 0, 'f', 1));
    for (const QString& path : std::as_const(run.temporary_files)) QFile::remove(path);
    if (run.is_cancelled()) request_driver_shutdown();
}

void DivavAutomationWorker::cancel() {
    if (!control_.cancel(QString::fromLatin1(USER_CANCELLED))) return;
    const Json image = short_image_path();
    RunLog(is_edit_mode(), {})
        .log(u"USER"_s, u"Automation cancellation signal received"_s,
             {{"was_running", true}, {"image_path", image.is_null() ? Json("N/A") : image}});
    console::print(u"[AUTOMATION] Cancellation signal received by worker (thread=%1)."_s.arg(control_.thread()));
    request_driver_shutdown();
}

void DivavAutomationWorker::request_driver_shutdown() {
    if (driver_) driver_->close();
}
