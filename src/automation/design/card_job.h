#pragma once

#include "automation/design/known_quirks.h"
#include "automation/design/worker_settings.h"
#include "store/records/known_design.h"
#include "store/records/listing_texts.h"
#include "store/records/template_record.h"

#include <QString>

#include <optional>

/// Copy of all data that a run needs from one card, because the card and its template may change during the run.
struct CardJob {
    int card_number = 0;  ///< number shown on the card when the run starts
    QString amazon_email;
    QString password;
    QString image_path;
    QString secondary_image_path;
    QString template_id;
    /// `nullopt` for "Custom settings": a new design then gets the products saved in the marketplace account.
    std::optional<TemplateRecord> template_data;
    bool use_marketplace_translation = false;
    ListingTexts listings_data;
    KnownDesign design;  ///< design to edit; if its edit URL is empty, the run creates a new design
    QString submit_action = QStringLiteral("draft");  ///< "publish"; any other value saves a draft
    WorkerSettings settings;
    KnownQuirks known_quirks;

    bool is_edit_mode() const { return design.has_edit_url(); }
    QString edit_url_for_log() const { return is_edit_mode() ? design.edit_url : QStringLiteral("NEW_LISTING"); }
    bool publishes() const { return submit_action == QLatin1StringView("publish"); }
};
