#pragma once

#include "store/records/template_fingerprints.h"
#include "store/records/template_record.h"

#include <QHash>
#include <QList>
#include <QString>

#include <array>
#include <functional>
#include <memory>

/// What a card offers of the templates, and how it finds its own among them. Made once for each state of the templates
/// and shared by all cards.
class TemplateList {
public:
    struct Entry {
        QString id;
        QString name;   ///< trimmed
        QString label;  ///< "Tees (7) [Youth]"
        bool prints_back_picture = false;
        bool gets_front_again = false;  ///< an edit uploads the front picture for some of its products
        bool chooses_country = false;
        QStringList languages = {};  ///< of its countries, by their codes
    };
    /// Tells what an edit would send of a template now.
    using Marker = std::function<TemplateMarks(const TemplateRecord&)>;

    TemplateList() : TemplateList(Templates()) {}
    explicit TemplateList(const Templates& templates, Marker marker = {});

    const QList<Entry>& entries() const { return entries_; }  ///< sorted by name
    const Entry* entry(const QString& id) const;              ///< null when there is none
    QString name(const QString& id) const;                    ///< also of "Custom settings"

    /// Worked out when somebody first asks for them. Nothing without a marker. GUI thread only.
    TemplateMarks marks(const QString& id) const;

    /// Which template a record means: an id of the list, CUSTOM_SETTINGS_ID, or null. An id stands for itself and for
    /// no other template; a name without one counts only when exactly one template answers to it.
    QString find(const QString& id, const QString& name) const;

private:
    void add_names(const QString& id, const QString& name);

    Templates templates_;
    Marker marker_;
    mutable QHash<QString, TemplateMarks> marks_;
    QList<Entry> entries_;
    QHash<QString, qsizetype> places_;
    /// The id behind each name: as written, in small letters, normalised. Null where several answer to it.
    std::array<QHash<QString, QString>, 3> ids_;
};

using SharedTemplateList = std::shared_ptr<const TemplateList>;
