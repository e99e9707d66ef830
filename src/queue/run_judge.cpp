/*
 * Turns the result of a card's run into a status and a note for the user, and updates what the
 * card remembers about its last upload. A saved run goes through the first `judge` overload. For a
 * failed one, `weigh` can drop the failure or replace it with one that pauses the queue, and the
 * other overload turns a failure into a verdict. The server error count, `publishing_limit_` and
 * `ways_` carry over from run to run, so results must arrive in the order of the runs, and
 * `end_run` resets them.
 */
#include "queue/run_judge.h"

#include "store/run_notices.h"
#include "store/store_settings.h"
#include "store/text_rules.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int SERVER_ERRORS_OF_ALL = 2;

void remember_saved(const CardRun& run, const QString& action, const QString& edit_url) {
    // An empty URL must not erase the one that the card already has.
    if (!edit_url.isEmpty()) run.card->set_edit_url(edit_url);
    run.card->set_changed_since_sent(run.is_behind());
    run.card->note_sent_as(action);
    if (run.sent) run.card->remember_sent(*run.sent);
}

}  // namespace

// --- Saved -----------------------------------------------------------------------------------------------------------

void RunJudge::keep_saved(const CardRun& run, const CardStatus& status, const QString& action,
                          const QString& edit_url) {
    if (status == CardStatus::Success)
        remember_saved(run, action, edit_url);
    else if (!edit_url.isEmpty())
        run.card->set_edit_url(edit_url);
    // Whatever the look finds, what was a draft may be online by now.
    if (status == CardStatus::Unproven && action == u"Publish") run.card->note_sent_as({});
    run.card->keep_outcome(status);
}

RunJudge::Verdict RunJudge::judge(const CardRun& run, const QString& action, const QString& edit_url) {
    server_errors_in_a_row_ = 0;
    publishing_limit_.forget();
    QStringList notes = run.warnings;
    if (run.card) {
        remember_saved(run, action, edit_url);
        notes += what_stands_out(run);
    }
    // `ways_` learns from the run before `knows` is asked about its look below.
    Verdict verdict{.status = CardStatus::Success, .explained = ways_.learn(run)};
    if (run.look.is_grave()) {
        notes.prepend(run.look.text());
        // The design was still saved, so the card keeps the URL and action stored above even if
        // the status becomes `Unproven`.
        if (!ways_.knows(run.look)) verdict.status = CardStatus::Unproven;
    }
    verdict.note = notes.join(u'\n');
    return verdict;
}

QStringList RunJudge::what_stands_out(const CardRun& run) const {
    QStringList notes;
    if (run.is_outdated())
        notes.append(u"The listing was changed while it was uploaded. The marketplace has it as it was before."_s);
    if (!TRUNCATE_FIELD_LIMITS.read(settings_)) notes += text_rules::too_long(run.record.texts);
    notes += inspection_.complaints_about_artwork(*run.card);
    if (run.card->wastes_back_picture()) notes.append(BACK_NOT_PRINTED);
    if (run.card->chooses_no_country()) notes.append(NO_COUNTRY);
    return notes;
}

// --- Failed ----------------------------------------------------------------------------------------------------------

std::optional<RunFailure> RunJudge::weigh(const CardRun& run, const RunFailure& failure, const QList<Card*>& waiting) {
    if (run.look.finding == DesignLook::NotOpened) ways_.learn(run);
    // Comes before the check for late runs, so that their cards forget a submission that didn't
    // happen, too.
    if (run.card && run.was_about_to_submit && !failure.is_unproven()) run.card->forget_submission();
    if (run.is_late && !failure.is_unproven()) return std::nullopt;
    if (!run.card) return failure;
    QStringList waiting_templates;
    for (const Card* const card : waiting) waiting_templates.append(card->template_choice());
    if (!publishing_limit_.is_reached(failure, run.card->template_choice(), waiting_templates)) return failure;
    // Forgetting the limit lets counting start afresh after the pause, which the kind
    // `LimitReached` causes through `pauses_queue()`.
    publishing_limit_.forget();
    return RunFailure{failure.text + u"\nTwo listings in a row met this. Press Resume Automation when it takes more."_s,
                      FailureKind::LimitReached};
}

RunJudge::Verdict RunJudge::judge(const CardRun& run, const RunFailure& failure) {
    if (run.card && failure.is_unproven()) run.card->note_sent_as({});  // a draft may be published by now
    // A new Design ID may have been typed in meanwhile.
    const bool has_same_design = run.card && (!run.is_edit_mode || run.card->record().edit_url == run.record.edit_url);
    // Precedes the return for cancelled runs, because data may have been sent before the
    // cancellation.
    if (has_same_design && run.sent) run.card->remember_sent(*run.sent);
    if (failure.kind == FailureKind::Cancelled) return {CardStatus::Cancelled};

    Verdict verdict{failure.is_unproven() ? CardStatus::Unproven : CardStatus::Failed, failure.text};
    if (failure.is_server_error())
        verdict.is_marketplace_in_trouble = ++server_errors_in_a_row_ >= SERVER_ERRORS_OF_ALL && !run.is_late;
    else if (failure.is_unproven())
        server_errors_in_a_row_ = 0;
    return verdict;
}

void RunJudge::end_run() {
    server_errors_in_a_row_ = 0;
    publishing_limit_.forget();
    ways_.end_run();
}
