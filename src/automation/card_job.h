#pragma once

#include "automation/look_lessons.h"
#include "automation/worker_settings.h"
#include "store/listing_texts.h"
#include "store/sent_listing.h"
#include "store/template_record.h"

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
    QString edit_url;                                 ///< canonical; empty: a new design
    SentListing sent;                                 ///< what that design has got from earlier runs, as far as known
    QString submit_action = QStringLiteral("draft");  ///< exactly "publish" publishes
    WorkerSettings settings;
    LookLessons lessons;

    bool is_edit_mode() const { return !edit_url.isEmpty(); }
    QString edit_url_for_log() const { return is_edit_mode() ? edit_url : QStringLiteral("NEW_LISTING"); }
    bool publishes() const { return submit_action == QLatin1StringView("publish"); }
};
