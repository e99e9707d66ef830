#pragma once

#include "automation/card_job.h"
#include "store/card_record.h"
#include "uploader/template_facts.h"

#include <QSettings>

/// What decides whether a card may run, and what a run is given.
namespace run_checks {

/// A new listing needs an image file that is there; an edited design has its image already.
bool has_what_it_uploads(const CardRecord& record);

/// Whether another run could create a design a second time. An edited design is only saved again.
bool may_be_submitted(const CardRecord& record);

/// Whether Run All takes the card: not when its last run succeeded, or may have.
bool is_ready(const CardRecord& record);

/// One line for each language that misses its Brand or Title; none when the card is complete.
QStringList missing_texts(const ListingTexts& texts, const QList<TemplateFacts::Need>& needs);

/// All that a worker needs but the login. Throws std::runtime_error when the choice names no template: only "Custom
/// settings" runs without one, on the products saved in the account.
CardJob make_job(const CardRecord& record, const QString& template_choice, const Templates& templates,
                 const QSettings& settings);

}  // namespace run_checks
