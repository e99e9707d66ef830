#pragma once

#include "store/records/template_record.h"

#include <QList>
#include <QString>
#include <QStringList>

/// What the queue wants to know of a template, worked out once for all cards that use it.
struct TemplateFacts {
    /// A language in which the listing needs its texts, and the markets that ask for it.
    struct Need {
        QString language;  ///< code
        QStringList markets;
    };

    explicit TemplateFacts(const TemplateRecord& record);

    /// In which languages a listing needs its texts. Where the marketplace translates, one is enough.
    QList<Need> needs_when(bool marketplace_translates) const;

    QList<Need> needs;               ///< at least English
    OrderedMap<QStringList> offers;  ///< the markets of each product that is offered
    QString markets_text;            ///< "US, DE": every market of the template, also of products that are switched off
};
