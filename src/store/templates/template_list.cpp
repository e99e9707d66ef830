#include "store/templates/template_list.h"

#include "catalog/product_data.h"
#include "foundation/normalize.h"

#include <algorithm>

namespace {

/// A name in the forms in which it is looked for, the most exact first.
std::array<QString, 3> forms(const QString& name) {
    const QString trimmed = name.trimmed();
    return {trimmed, trimmed.toLower(), normalize_template_name(trimmed).toLower()};
}

/// A picture of its own goes on the back.
bool prints_back_picture(const ProductSettings& product) {
    const PrintOptions& options = product.print_options;
    return (options.print_on_back && options.use_back_image) || options.dual_design;
}

TemplateList::Entry to_entry(const QString& id, const TemplateRecord& record) {
    TemplateList::Entry entry{.id = id, .name = record.name().trimmed(), .label = record.label()};
    for (const ProductSettings& product : record.products()) {
        if (!product.is_offered()) continue;
        entry.prints_back_picture |= prints_back_picture(product);
        entry.gets_front_again |= product.gets_front_again();
        entry.chooses_country = true;
        for (const QString& market : product.markets)
            entry.languages.append(ProductData::ALL_MARKETS().value(market).language);
    }
    entry.languages.removeDuplicates();
    return entry;
}

}  // namespace

TemplateList::TemplateList(const Templates& templates, Marker marker)
    : templates_(templates), marker_(std::move(marker)) {
    struct Sorted {
        QList<uint> key;  // by code points: UTF-16 units would put some characters in another place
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
    for (const Sorted& one : sorted) {
        places_.insert(one.entry.id, entries_.size());
        add_names(one.entry.id, one.entry.name);
        entries_.append(one.entry);
    }
}

void TemplateList::add_names(const QString& id, const QString& name) {
    const auto names = forms(name);
    for (std::size_t form = 0; form < names.size(); ++form) {
        const auto known = ids_[form].find(names[form]);
        if (known == ids_[form].end())
            ids_[form].insert(names[form], id);
        else
            known->clear();
    }
}

const TemplateList::Entry* TemplateList::entry(const QString& id) const {
    const auto place = places_.constFind(id);
    return place == places_.constEnd() ? nullptr : &entries_.at(*place);
}

TemplateMarks TemplateList::marks(const QString& id) const {
    const auto known = marks_.constFind(id);
    if (known != marks_.constEnd()) return *known;
    const std::optional<TemplateRecord> record = templates_.find(id);
    return *marks_.insert(id, record && marker_ ? marker_(*record) : TemplateMarks());
}

QString TemplateList::name(const QString& id) const {
    if (id == CUSTOM_SETTINGS_ID) return CUSTOM_SETTINGS_NAME;
    const Entry* const found = entry(id);
    return found ? found->name : QString();
}

QString TemplateList::find(const QString& id, const QString& name) const {
    if (id == CUSTOM_SETTINGS_ID) return id;
    if (!id.isEmpty()) return places_.contains(id) ? id : QString();
    const auto names = forms(name);
    for (std::size_t form = 0; form < names.size(); ++form) {
        if (names[form].isEmpty()) continue;  // a name such as "(2024)", of which the shorter forms leave nothing
        if (const QString found = ids_[form].value(names[form]); !found.isEmpty()) return found;
    }
    return {};
}
