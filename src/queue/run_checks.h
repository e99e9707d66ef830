#pragma once

#include "automation/design/card_job.h"
#include "catalog/user_catalog.h"
#include "queue/run_blocker.h"
#include "queue/template_facts.h"
#include "store/list/card.h"

#include <QSettings>

/// Functions that check a card's content and create the job for its worker.
namespace run_checks {

/// Checks the card's artwork files, which may have changed since the last check or were never checked. Blocks while the
/// files are read: a network folder can take seconds to respond.
RunBlocker check_artworks(const CardRecord& record);

/// Returns the codes of the required languages whose Brand or Title is missing.
QStringList incomplete_languages(const ListingTexts& texts, const QList<TemplateFacts::Need>& needs);

/// Returns one line for each required language whose Brand or Title is missing.
QStringList missing_texts(const ListingTexts& texts, const QList<TemplateFacts::Need>& needs);

/// Returns the data that a worker needs to run the card, except the login and the marketplace's known quirks, which the
/// caller must add. Call this only for a card that can run. Throws std::runtime_error if the template relies on the
/// user's default prices and they can't be read.
CardJob make_job(const Card& card, const Templates& templates, UserCatalog& catalog, const QSettings& settings);

}  // namespace run_checks
