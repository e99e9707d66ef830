#pragma once

#include "store/records/template_fingerprints.h"
#include "store/records/template_record.h"

#include <QHash>
#include <QList>
#include <QString>

#include <array>
#include <functional>
#include <memory>

/// Templates that can be chosen on a card, as they were when the list was created. After templates have changed, create
/// a new list.
class TemplateList {
public:
    struct Entry {
        QString id;
        QString name;   ///< without surrounding spaces
        QString label;  ///< result of TemplateRecord::label(), such as "Tees (7) [Youth]"
        bool prints_back_picture = false;
        bool reuploads_front = false;  ///< whether edits must upload the front picture again for some products
        bool keeps_front = false;      ///< whether edits keep the front picture online for some products
        bool has_market = false;
        QStringList languages = {};  ///< codes of the languages of the offered products' markets
    };
    /// Callback that returns fingerprints of the template's values that would be uploaded if a design were edited now.
    using FingerprintSource = std::function<TemplateFingerprints(const TemplateRecord&)>;

    TemplateList() : TemplateList(Templates()) {}
    explicit TemplateList(const Templates& templates, FingerprintSource fingerprint_source = {});

    const QList<Entry>& entries() const { return entries_; }  ///< sorted by name
    const Entry* entry(const QString& id) const;              ///< returns null if the template isn't in the list
    QString name(const QString& id) const;                    ///< accepts the ID of "Custom settings", too

    /// Returns the number of templates with this name. Ignores letter case and surrounding spaces.
    qsizetype count_named(const QString& name) const;

    /// Returns the template's fingerprints, which are computed on the first call. They are 0 if the list has no
    /// FingerprintSource. Call this only in the GUI thread.
    TemplateFingerprints fingerprints(const QString& id) const;

    /// Returns the ID of the template that a card refers to, which may be CUSTOM_SETTINGS_ID; null if there is none.
    /// Uses the name only if `id` is empty, and only if exactly one template matches the name best.
    QString find(const QString& id, const QString& name) const;

private:
    void add_names(const QString& id, const QString& name);

    Templates templates_;
    FingerprintSource fingerprint_source_;
    mutable QHash<QString, TemplateFingerprints> fingerprints_;
    QList<Entry> entries_;
    QHash<QString, qsizetype> indices_;
    /// Template IDs by name: trimmed, in lower case, and normalized. Null if several templates share the name.
    std::array<QHash<QString, QString>, 3> ids_;
};

using SharedTemplateList = std::shared_ptr<const TemplateList>;
