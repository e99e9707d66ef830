#include "queue/outcome_evaluator.h"

#include "store/records/run_notices.h"
#include "store/records/store_settings.h"
#include "store/records/text_rules.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int SERVER_ERRORS_OF_ALL = 2;

/// What the marketplace may have taken, though it still shows the design as it was.
bool may_be_published_by_now(const CardRun& run) { return run.publishes && run.answer == CardStatus::Unproven; }

}  // namespace

// --- Saved -----------------------------------------------------------------------------------------------------------

KnownDesign RunJudge::design_after(const CardRun& run, const QString& action, const QString& edit_url) {
    const KnownDesign& before = run.record.design;
    if (run.answer == CardStatus::Failed) return before;
    if (run.answer == CardStatus::Unproven) return before.unanswered(run.listing, run.publishes, edit_url);
    return before.saved(run.listing, action, edit_url);
}

RunJudge::Verdict RunJudge::judge(const CardRun& run, const QString& action, const QString& edit_url) {
    server_errors_in_a_row_ = 0;
    publishing_limit_.forget();
    QStringList notes = run.warnings;
    if (run.card) notes += what_stands_out(run);
    Verdict verdict{.status = CardStatus::Success, .explained = ways_.learn(run)};
    if (run.look.is_grave()) {
        notes.prepend(run.look.text());
        if (!run.look.is_accepted || !ways_.knows(run.look)) verdict.status = CardStatus::Unproven;
    }
    const KnownDesign& before = run.record.design;
    const auto outcome = verdict.status == CardStatus::Success ? &KnownDesign::saved
                         : run.is_shown                        ? &KnownDesign::shown_otherwise
                                                               : &KnownDesign::not_shown;
    verdict.design = (before.*outcome)(run.listing, action, edit_url);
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
    if (run.is_late && !failure.is_unproven()) return std::nullopt;
    if (!run.card) return failure;
    QStringList waiting_templates;
    for (const Card* const card : waiting) waiting_templates.append(card->template_choice());
    if (!publishing_limit_.is_reached(failure, run.card->template_choice(), waiting_templates)) return failure;
    publishing_limit_.forget();
    return RunFailure{failure.text + u"\nTwo listings in a row met this. Press Resume Automation when it takes more."_s,
                      FailureKind::LimitReached};
}

KnownDesign RunJudge::early_design(const CardRun& run) {
    return run.record.design.early_draft(run.early_draft, run.record.image_path);
}

KnownDesign RunJudge::design_after(const CardRun& run, const RunFailure& failure) {
    KnownDesign design = run.record.design;
    if (failure.is_unproven()) return design.unanswered(run.listing, run.publishes, {});
    if (!run.early_draft.isNull()) return early_design(run);
    if (may_be_published_by_now(run) && design.is_draft()) design.sent_action = {};
    return design;
}

RunJudge::Verdict RunJudge::judge(const CardRun& run, const RunFailure& failure) {
    const KnownDesign design = design_after(run, failure);
    if (failure.kind == FailureKind::Cancelled) return {.status = CardStatus::Cancelled, .design = design};

    Verdict verdict{.status = failure.is_unproven() ? CardStatus::Unproven : CardStatus::Failed,
                    .design = design,
                    .note = failure.text};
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
