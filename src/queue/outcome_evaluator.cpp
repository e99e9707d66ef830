#include "queue/outcome_evaluator.h"

#include "store/records/run_notices.h"
#include "store/records/store_settings.h"
#include "store/records/text_rules.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int SERVER_ERRORS_UNTIL_PAUSE = 2;

/// Returns whether the marketplace may have accepted the publication, even if its page still shows the old version.
bool may_have_been_published(const CardRun& run) { return run.publishes && run.response == CardStatus::Unconfirmed; }

}  // namespace

// --- Successful runs -------------------------------------------------------------------------------------------------

KnownDesign OutcomeEvaluator::design_after(const CardRun& run, const QString& action, const QString& edit_url) {
    const KnownDesign& before = run.record.design;
    if (run.response == CardStatus::Failed) return before;
    if (run.response == CardStatus::Unconfirmed) return before.unconfirmed_save(run.listing, run.publishes, edit_url);
    return before.saved(run.listing, action, edit_url);
}

OutcomeEvaluator::Outcome OutcomeEvaluator::evaluate(const CardRun& run, const QString& action,
                                                     const QString& edit_url) {
    server_errors_in_a_row_ = 0;
    publishing_limit_.reset();
    QStringList notes = run.warnings;
    if (run.card) notes += notable_facts(run);
    Outcome outcome{.status = CardStatus::Success, .explained_runs = quirks_.learn(run)};
    if (run.check.is_critical()) {
        notes.prepend(run.check.text());
        if (!run.check.is_accepted || !quirks_.explains(run.check)) outcome.status = CardStatus::Unconfirmed;
    }
    const KnownDesign& before = run.record.design;
    if (outcome.status == CardStatus::Success)
        outcome.design = before.saved(run.listing, action, edit_url);
    else if (run.is_shown)
        outcome.design = before.saved_with_differences(run.listing, action, edit_url);
    else
        outcome.design = before.saved_but_not_shown(run.listing, action, edit_url);
    outcome.note = notes.join(u'\n');
    return outcome;
}

QStringList OutcomeEvaluator::notable_facts(const CardRun& run) const {
    QStringList notes;
    if (run.is_outdated())
        notes.append(u"The listing was changed during its upload. The marketplace has the previous version."_s);
    if (!TRUNCATE_FIELD_LIMITS.read(settings_)) notes += text_rules::too_long_messages(run.record.texts);
    notes += eligibility_.artwork_warnings(*run.card);
    if (run.card->has_unused_back_picture()) notes.append(BACK_NOT_PRINTED);
    if (run.card->has_template_without_country()) notes.append(NO_COUNTRY);
    return notes;
}

// --- Failed runs -----------------------------------------------------------------------------------------------------

std::optional<RunFailure> OutcomeEvaluator::classify_failure(const CardRun& run, const RunFailure& failure,
                                                             const QList<Card*>& waiting) {
    if (run.check.finding == DesignCheck::Inconclusive) quirks_.learn(run);
    if (run.is_late && !failure.is_unconfirmed()) return std::nullopt;
    if (!run.card) return failure;
    QStringList waiting_templates;
    for (const Card* const card : waiting) waiting_templates.append(card->template_choice());
    if (!publishing_limit_.record_failure(failure, run.card->template_choice(), waiting_templates)) return failure;
    publishing_limit_.reset();
    return RunFailure{
        failure.text +
            u"\nTwo listings in a row failed this way. Press Resume Automation when the marketplace accepts designs again."_s,
        FailureKind::LimitReached};
}

KnownDesign OutcomeEvaluator::autosaved_design(const CardRun& run) {
    return run.record.design.autosaved_draft(run.autosaved_draft, run.record.image_path);
}

KnownDesign OutcomeEvaluator::design_after(const CardRun& run, const RunFailure& failure) {
    KnownDesign design = run.record.design;
    if (failure.is_unconfirmed()) return design.unconfirmed_save(run.listing, run.publishes, {});
    if (!run.autosaved_draft.isNull()) return autosaved_design(run);
    if (may_have_been_published(run) && design.is_draft()) design.sent_action = {};
    return design;
}

OutcomeEvaluator::Outcome OutcomeEvaluator::evaluate(const CardRun& run, const RunFailure& failure) {
    const KnownDesign design = design_after(run, failure);
    if (failure.kind == FailureKind::Cancelled) return {.status = CardStatus::Cancelled, .design = design};

    Outcome outcome{.status = failure.is_unconfirmed() ? CardStatus::Unconfirmed : CardStatus::Failed,
                    .design = design,
                    .note = failure.text};
    if (failure.is_server_error())
        outcome.is_marketplace_unavailable = ++server_errors_in_a_row_ >= SERVER_ERRORS_UNTIL_PAUSE && !run.is_late;
    else if (failure.is_unconfirmed())
        server_errors_in_a_row_ = 0;
    return outcome;
}

void OutcomeEvaluator::on_queue_finished() {
    server_errors_in_a_row_ = 0;
    publishing_limit_.reset();
    quirks_.on_queue_finished();
}
