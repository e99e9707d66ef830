#pragma once

#include "queue/card_runner.h"
#include "queue/publishing_limit.h"
#include "queue/run_eligibility.h"
#include "queue/site_quirks.h"

#include <QList>
#include <QSettings>
#include <QString>
#include <QStringList>

#include <optional>

/// Evaluator of finished runs. It derives a card's new status and design from the run's report, the check of the saved
/// design and the runs before it. GUI thread only.
class OutcomeEvaluator {
public:
    struct Outcome {
        CardStatus status;
        KnownDesign design = {};
        QString note = {};  ///< details for the user
        /// Runs whose saved designs differ from what was submitted only in values that the marketplace always shows
        /// differently. This may have become clear only with the evaluated run, so the list can include earlier runs.
        QList<CardRun> explained_runs = {};
        bool is_marketplace_unavailable = false;  ///< other listings would fail, too, so the queue must pause
    };

    OutcomeEvaluator(QSettings& settings, const RunEligibility& eligibility)
        : settings_(settings), eligibility_(eligibility), quirks_(settings) {}

    KnownQuirks known_quirks() const { return quirks_.known_quirks(); }

    /// Returns the design's state according to the marketplace's response, before the saved design is checked.
    static KnownDesign design_after(const CardRun& run, const QString& action, const QString& edit_url);
    static KnownDesign design_after(const CardRun& run, const RunFailure& failure);
    static KnownDesign autosaved_design(const CardRun& run);  ///< draft that the marketplace saved by itself
    Outcome evaluate(const CardRun& run, const QString& action, const QString& edit_url);

    /// Returns the failure, changed to `LimitReached` if earlier runs show that the marketplace's publishing limit is
    /// the cause. Returns nullopt if an aborted run has failed without submitting the listing, because that no longer
    /// affects the card. Must be called before evaluate().
    std::optional<RunFailure> classify_failure(const CardRun& run, const RunFailure& failure,
                                               const QList<Card*>& waiting);
    Outcome evaluate(const CardRun& run, const RunFailure& failure);

    void on_queue_finished();

private:
    QStringList notable_facts(const CardRun& run) const;

    QSettings& settings_;
    const RunEligibility& eligibility_;
    SiteQuirks quirks_;
    PublishingLimit publishing_limit_;
    int server_errors_in_a_row_ = 0;
};
