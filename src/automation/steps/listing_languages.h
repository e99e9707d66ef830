#pragma once

#include <QList>
#include <QStringList>

class RunContext;

namespace steps {

/// Returns the languages to fill in on the page's listing form. If an edit keeps the design's texts, these are at most
/// the languages that the edit adds.
QList<int> languages_to_fill(RunContext& run, const QStringList& enabled_markets, bool translates);

}  // namespace steps
