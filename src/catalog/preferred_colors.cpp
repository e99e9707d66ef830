#include "catalog/preferred_colors.h"

#include "catalog/product_data.h"
#include "catalog/user_catalog_json.h"

using namespace Qt::StringLiterals;

namespace {

/// Applies the difference between `before` and `now` to `list`: adds the colors that are only in `now`, and removes
/// those that are only in `before`.
QStringList with_changes(QStringList list, const QStringList& before, const QStringList& now) {
    list.removeIf([&](const QString& color) { return before.contains(color) && !now.contains(color); });
    for (const QString& color : now)
        if (!before.contains(color) && !list.contains(color)) list.append(color);
    return list;
}

}  // namespace

PreferredColors::PreferredColors(const QString& path)
    : lists_{ProductData::LIGHT_COLORS(), ProductData::DARK_COLORS()}, saved_(lists_), file_(path) {}

void PreferredColors::load() {
    const std::optional<Json> colors = json::read_object(file_);
    if (!colors) return;
    file_content_ = *colors;
    const auto replace = [&](const char* key, QStringList& list) {
        if (!colors->contains(key)) return;
        if (const std::optional<QStringList> names = user_catalog_json::to_colors((*colors)[key]))
            list = *names;
        else
            file_.mark_damaged(u"\"%1\" is not a list of color names"_s.arg(QLatin1StringView(key)));
    };
    replace("light", lists_.light);
    replace("dark", lists_.dark);
    saved_ = lists_;
}

void PreferredColors::retry_load() {
    if (!file_.read_failed()) return;
    const Lists before = saved_;
    const Lists now = lists_;
    load();
    if (file_.read_failed()) return;
    lists_ = {with_changes(saved_.light, before.light, now.light), with_changes(saved_.dark, before.dark, now.dark)};
}

bool PreferredColors::save(QString* reason) {
    retry_load();
    Json colors{{"light", user_catalog_json::from_colors(lists_.light)},
                {"dark", user_catalog_json::from_colors(lists_.dark)}};
    user_catalog_json::merge_missing_keys(file_content_, colors);
    if (file_.write(json::dump_indented(colors), reason)) saved_ = lists_;
    return are_saved();
}
