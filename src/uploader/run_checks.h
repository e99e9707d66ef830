#pragma once

#include "automation/card_job.h"
#include "store/card.h"
#include "uploader/template_facts.h"

#include <QSettings>

/// What decides whether a card may run, and what a run is given.
namespace run_checks {

/// The file that a new listing needs; empty for an edited design, which has its image already.
QString needed_artwork(const Card& card);

/// Whether the card has all artwork that it needs, if the file is there.
bool has_artwork(const Card& card);

/// Whether Run All takes the card, if its artwork is there: not when its last run succeeded, or may have.
bool is_ready(const Card& card);

/// One line for each language that misses its Brand or Title; none when the card is complete.
QStringList missing_texts(const ListingTexts& texts, const QList<TemplateFacts::Need>& needs);

/// All that a worker needs but the login. Throws std::runtime_error when the choice names no template: only "Custom
/// settings" runs without one, on the products saved in the account.
CardJob make_job(const Card& card, const Templates& templates, const QSettings& settings);

}  // namespace run_checks
