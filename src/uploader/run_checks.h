#pragma once

#include "automation/card_job.h"
#include "store/card.h"
#include "uploader/template_facts.h"

#include <QSettings>

/// What decides whether a card may run, and what a run is given.
namespace run_checks {

/// What keeps a card's artworks from being uploaded.
struct ArtworkProblem {
    bool is_missing = false;  ///< the file that a new listing needs is not there
    QString reason;           ///< a file is there and can't be used, for the user; empty when all can
};

/// Looks at the files by name, length and header: a card from the store may name one that nobody has looked at yet. To
/// be called from the `files` pool, since a folder on a network can take seconds.
ArtworkProblem check_artworks(const CardRecord& record);

/// Whether the card has all artwork that it needs, if the file is there. An edited design has its image already.
bool has_artwork(const Card& card);

/// Whether Run All takes the card, if its artwork is there: not when its last run succeeded, or may have.
bool is_ready(const Card& card);

/// One line for each language that misses its Brand or Title; none when the card is complete.
QStringList missing_texts(const ListingTexts& texts, const QList<TemplateFacts::Need>& needs);

/// All that a worker needs but the login. Throws std::runtime_error when the choice names no template: only "Custom
/// settings" runs without one, on the products saved in the account.
CardJob make_job(const Card& card, const Templates& templates, const QSettings& settings);

}  // namespace run_checks
