#pragma once

#include <QList>
#include <QStringList>

class RunContext;

namespace steps {

/// The card's languages that belong into the page's listing form. An edit that keeps the design's texts fills in only
/// those that it adds.
QList<int> languages_to_fill(RunContext& run, const QStringList& enabled_markets, bool translates);

}  // namespace steps
