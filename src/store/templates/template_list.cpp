#include "store/templates/template_list.h"

#include "catalog/product_data.h"
#include "foundation/normalize.h"

#include <algorithm>

namespace {

/// Returns the forms in which find() compares a name, from exact to tolerant: trimmed, in lower case, and normalized.
std::array<QString, 3> name_forms(const QString& name) {
    const QString trimmed = name.trimmed();
    return {trimmed, trimmed.toLower(), normalize_template_name(trimmed).toLower()};
}

bool prints_back_picture(const ProductSettings& product) {
    const PrintOptions& options = product.print_options;
    return (options.print_on_back && options.use_back_image) || options.dual_design;
}

TemplateList::Entry to_entry(const QString& id, const TemplateRecord& record) {
    TemplateList::Entry entry{.id = id, .name = record.name().trimmed(), .label = record.label()};
    for (const ProductSettings& product : record.products()) {
        if (!product.is_offered()) continue;
        entry.prints_back_picture |= prints_back_picture(product);
        entry.reuploads_front |= product.reuploads_front();
        entry.keeps_front |= !product.reuploads_front();
        entry.has_market = true;
        for (const QString& market : product.markets)
            entry.languages.append(ProductData::ALL_MARKETS().value(market).language);
    }
    entry.languages.removeDuplicates();
    return entry;
}

}  // namespace

TemplateList::TemplateList(const Templates& templates, FingerprintSource fingerprint_source)
    : templates_(templates), fingerprint_source_(std::move(fingerprint_source)) {
    struct Sorted {
        QList<uint> key;  // code points, since comparing UTF-16 units would put emojis before some other characters
        Entry entry;
    };
    std::vector<Sorted> sorted;
    sorted.reserve(static_cast<std::size_t>(templates.size()));
    for (const auto& [id, record] : templates)
        if (record.is_readable()) sorted.push_back({record.name().toUcs4(), to_entry(id, record)});
    std::ranges::stable_sort(sorted, [](const Sorted& left, const Sorted& right) {
        return std::ranges::lexicographical_compare(left.key, right.key);
    });

    add_names(CUSTOM_SETTINGS_ID, CUSTOM_SETTINGS_NAME);
    entries_.reserve(templates.size());
    for (const Sorted& item : sorted) {
        indices_.insert(item.entry.id, entries_.size());
        add_names(item.entry.id, item.entry.name);
        entries_.append(item.entry);
    }
}

void TemplateList::add_names(const QString& id, const QString& name) {
    const auto names = name_forms(name);
    for (std::size_t form = 0; form < names.size(); ++form) {
        const auto known = ids_[form].find(names[form]);
        if (known == ids_[form].end())
            ids_[form].insert(names[form], id);
        else
            known->clear();
    }
}

const TemplateList::Entry* TemplateList::entry(const QString& id) const {
    const auto index = indices_.constFind(id);
    return index == indices_.constEnd() ? nullptr : &entries_.at(*index);
}

TemplateFingerprints TemplateList::fingerprints(const QString& id) const {
    const auto known = fingerprints_.constFind(id);
    if (known != fingerprints_.constEnd()) return *known;
    const std::optional<TemplateRecord> record = templates_.find(id);
    return *fingerprints_.insert(id,
                                 record && fingerprint_source_ ? fingerprint_source_(*record) : TemplateFingerprints());
}

QString TemplateList::name(const QString& id) const {
    if (id == CUSTOM_SETTINGS_ID) return CUSTOM_SETTINGS_NAME;
    const Entry* const found = entry(id);
    return found ? found->name : QString();
}

qsizetype TemplateList::count_named(const QString& name) const {
    return std::ranges::count_if(entries_, [trimmed = name.trimmed()](const Entry& entry) {
        return entry.name.compare(trimmed, Qt::CaseInsensitive) == 0;
    });
}

QString TemplateList::find(const QString& id, const QString& name) const {
    if (id == CUSTOM_SETTINGS_ID) return id;
    if (!id.isEmpty()) return indices_.contains(id) ? id : QString();
    const auto names = name_forms(name);
    for (std::size_t form = 0; form < names.size(); ++form) {
        if (names[form].isEmpty()) continue;  // no name given, or one such as "(2024)", which normalizing removes
        if (const QString found = ids_[form].value(names[form]); !found.isEmpty()) return found;
    }
    return {};
}
