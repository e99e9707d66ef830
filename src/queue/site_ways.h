#pragma once

#include "automation/look_lessons.h"
#include "queue/card_runner.h"

#include <QHash>
#include <QList>
#include <QSettings>

/// Knows how the marketplace shows what it has saved. Some never show it as it was sent, or not at all for days. What
/// three listings in a row have in common is such a way, and says nothing about a single one.
class SiteWays {
public:
    explicit SiteWays(QSettings& settings) : settings_(settings) {}

    /// Takes in what a run has seen. When that makes a way known, gives the runs that it was learned from.
    QList<CardRun> learn(const CardRun& run);
    bool knows(const DesignLook& look) const;

    LookLessons lessons() const;  ///< for the next run of a card
    void end_run() { unopened_.clear(); }

private:
    QSettings& settings_;
    QList<CardRun> alike_;          ///< the last ones, each of another listing
    QHash<QString, int> unopened_;  ///< looks in a row, by the kind of save
};
