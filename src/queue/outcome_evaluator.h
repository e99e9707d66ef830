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

/// Judges what became of a card: by the report of its run, by what the look at the design has found, and by what the
/// runs before it met. So it says what the card's status is then, and what the card knows of its design. GUI thread
/// only.
class RunJudge {
public:
    struct Verdict {
        CardStatus status;
        KnownDesign design = {};
        QString note = {};                       ///< more about it, for people
        QList<CardRun> explained = {};           ///< earlier ones whose designs are in order, as it turns out
        bool is_marketplace_in_trouble = false;  ///< others would meet the same
    };

    RunJudge(QSettings& settings, const CardInspection& inspection)
        : settings_(settings), inspection_(inspection), ways_(settings) {}

    LookLessons lessons() const { return ways_.lessons(); }  ///< for the next run of a card

    /// By the marketplace's answer, before anybody has looked.
    static KnownDesign design_after(const CardRun& run, const QString& action, const QString& edit_url);
    static KnownDesign design_after(const CardRun& run, const RunFailure& failure);
    static KnownDesign early_design(const CardRun& run);  ///< that the marketplace has saved unasked
    Verdict judge(const CardRun& run, const QString& action, const QString& edit_url);

    /// First of all: what a failure means beside those of the runs before it. None when it says nothing of the card any
    /// more.
    std::optional<RunFailure> weigh(const CardRun& run, const RunFailure& failure, const QList<Card*>& waiting);
    Verdict judge(const CardRun& run, const RunFailure& failure);

    void end_run();  ///< the whole one, of all cards

private:
    QStringList what_stands_out(const CardRun& run) const;

    QSettings& settings_;
    const CardInspection& inspection_;
    SiteWays ways_;
    PublishingLimit publishing_limit_;
    int server_errors_in_a_row_ = 0;
};
