#pragma once

#include "automation/design/card_job.h"
#include "catalog/user_catalog.h"
#include "queue/run_blocker.h"
#include "queue/template_facts.h"
#include "store/list/card.h"

#include <QSettings>

/// What decides whether a card may run, and what a run is given.
namespace run_checks {

/// Looks at the files by name, length and header: a card from the store may name one that nobody has looked at yet. To
/// be called from the `pictures` pool, since a folder on a network can take seconds.
Obstacle check_artworks(const CardRecord& record);

/// The first language that misses its Brand or Title; English when the card is complete.
int language_to_complete(const ListingTexts& texts, const QList<TemplateFacts::Need>& needs);

/// One line for each language that misses its Brand or Title; none when the card is complete.
QStringList missing_texts(const ListingTexts& texts, const QList<TemplateFacts::Need>& needs);

/// All that a worker needs but the login, for a card that nothing keeps from running. Throws std::runtime_error when
/// the prices that its template leaves open cannot be read.
CardJob make_job(const Card& card, const Templates& templates, UserCatalog& catalog, const QSettings& settings);

}  // namespace run_checks
