#pragma once

#include "store/records/template_record.h"

#include <QList>
#include <QString>
#include <QStringList>

/// Facts about a template that the queue needs. They are the same for all cards with this template.
struct TemplateFacts {
    /// Language in which a listing needs texts, with the markets that require it.
    struct Need {
        QString language;  ///< language code
        QStringList markets;
    };

    explicit TemplateFacts(const TemplateRecord& record);

    /// Returns the languages in which a listing needs texts. If the marketplace translates several, only English.
    QList<Need> required_languages(bool marketplace_translates) const;

    QList<Need> needs;  ///< languages in which the listing needs texts; only English if no market is enabled
    OrderedMap<QStringList> offers;  ///< markets by product; contains only products that are offered
    QString markets_text;            ///< such as "US, DE"; includes the markets of products that are switched off
};
