#pragma once

#include "automation/design/known_quirks.h"
#include "queue/card_runner.h"

#include <QHash>
#include <QList>
#include <QSettings>

/// Store of the marketplace's quirks: submitted values that it always shows differently, or not until much later. A
/// difference becomes a quirk when three listings have it. From then on, this difference alone doesn't make the outcome
/// of an upload uncertain, until the marketplace correctly shows a value that it showed differently before.
class SiteQuirks {
public:
    explicit SiteQuirks(QSettings& settings) : settings_(settings) {}

    /// Learns from the check of the run's saved design which values the marketplace always shows differently than
    /// submitted. Returns runs whose saved designs differ only in such values, apart from non-critical differences.
    /// These can include earlier runs.
    QList<CardRun> learn(const CardRun& run);
    bool explains(const DesignCheck& check) const { return check.is_explained_by(names()); }

    KnownQuirks known_quirks() const;  ///< the next run takes these into account when it checks the saved design
    void on_queue_finished() { inconclusive_checks_.clear(); }

private:
    QStringList names() const;
    void remember(const QString& name);
    void forget(const ListingValue& quirk);

    QSettings& settings_;
    /// Runs whose saved design differs from the submitted one, possibly because of a quirk; at most one per listing.
    QList<CardRun> differing_;
    QHash<QString, int> inconclusive_checks_;  ///< inconclusive checks since a conclusive one, by SaveKind::name()
};
