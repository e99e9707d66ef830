#pragma once

#include "automation/design/known_quirks.h"
#include "automation/design/worker_settings.h"
#include "store/records/known_design.h"
#include "store/records/listing_texts.h"
#include "store/records/template_record.h"

#include <QString>

#include <optional>

/// Everything that a run needs to know of one card, as copies: the card and the templates may change meanwhile.
struct CardJob {
    int card_number = 0;  ///< as the user sees it when the run starts
    QString amazon_email;
    QString password;
    QString image_path;
    QString secondary_image_path;
    QString template_id;
    std::optional<TemplateRecord> template_data;  ///< none: "Custom settings", the products saved in the account
    bool use_marketplace_translation = false;
    ListingTexts listings_data;
    KnownDesign design;                               ///< to be corrected; without an address, a new one is made
    QString submit_action = QStringLiteral("draft");  ///< exactly "publish" publishes
    WorkerSettings settings;
    LookLessons lessons;

    bool is_edit_mode() const { return design.is_there(); }
    QString edit_url_for_log() const { return is_edit_mode() ? design.edit_url : QStringLiteral("NEW_LISTING"); }
    bool publishes() const { return submit_action == QLatin1StringView("publish"); }
};
