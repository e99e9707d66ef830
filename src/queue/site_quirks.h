#pragma once

#include "automation/design/known_quirks.h"
#include "queue/card_runner.h"

#include <QHash>
#include <QList>
#include <QSettings>

/// Knows how the marketplace shows what it has saved. Some never show it as it was sent, or not at all for days. What
/// three listings have in common is such a way, and says nothing about a single one, until the marketplace shows the
/// same value as it was sent.
class SiteWays {
public:
    explicit SiteWays(QSettings& settings) : settings_(settings) {}

    /// Takes in what a run has seen. Gives the earlier runs whose differences have turned out to be such ways.
    QList<CardRun> learn(const CardRun& run);
    bool knows(const DesignLook& look) const { return look.is_explained_by(names()); }

    LookLessons lessons() const;  ///< for the next run of a card
    void end_run() { unopened_.clear(); }

private:
    QStringList names() const;
    void remember(const QString& name);
    void forget(const ListingValue& way);

    QSettings& settings_;
    QList<CardRun> differing_;      ///< not yet explained, each of another listing
    QHash<QString, int> unopened_;  ///< looks in a row, by the kind of save
};
