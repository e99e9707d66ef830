#include "queue/site_quirks.h"

#include "foundation/settings.h"

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype ENOUGH_ALIKE = 3;
constexpr int ENOUGH_UNOPENED = 2;

/// Each with a value that it was seen at: "new draft: price STANDARD_TSHIRT DE = 18.99".
const Setting<QStringList> KNOWN_WAYS{"MARKETPLACE_WAYS", {}};
const QString EQUALS = u" = "_s;

QString to_entry(const ListingValue& way) { return way.entered.isEmpty() ? way.name : way.name + EQUALS + way.entered; }
QString name_in(const QString& entry) { return entry.section(EQUALS, 0, 0); }

bool has_way(const CardRun& run, const QString& name) {
    return std::ranges::any_of(run.look.ways(), [&name](const ListingValue& way) { return way.name == name; });
}

}  // namespace

QStringList SiteWays::names() const {
    QStringList names;
    for (const QString& entry : KNOWN_WAYS.read(settings_)) names.append(name_in(entry));
    return names;
}

QList<CardRun> SiteWays::learn(const CardRun& run) {
    const DesignLook& look = run.look;
    if (look.finding == DesignLook::Broken) return {};
    if (look.finding == DesignLook::NotOpened) {
        ++unopened_[look.save.name()];
        return {};
    }
    unopened_.remove(look.save.name());
    for (const ListingValue& way : look.refuted_ways()) forget(way);
    differing_.removeIf([&run](const CardRun& earlier) { return !earlier.card || earlier.card == run.card; });
    if (look.ways().isEmpty() || !look.can_teach()) return {};

    differing_.append(run);
    for (const ListingValue& way : look.ways()) {
        const auto alike =
            std::ranges::count_if(differing_, [&way](const CardRun& each) { return has_way(each, way.name); });
        if (alike >= ENOUGH_ALIKE || names().contains(way.name)) remember(way.name);
    }
    const auto explained =
        std::ranges::stable_partition(differing_, [this](const CardRun& each) { return !knows(each.look); });
    QList<CardRun> runs(explained.begin(), explained.end());
    differing_.erase(explained.begin(), explained.end());
    return runs;
}

void SiteWays::remember(const QString& name) {
    QStringList entries = KNOWN_WAYS.read(settings_);
    for (const CardRun& run : differing_)
        for (const ListingValue& way : run.look.ways())
            if (way.name == name) entries.append(to_entry(way));
    entries.removeDuplicates();
    KNOWN_WAYS.write(settings_, entries);
}

/// Another value may still be shown in that way: a marketplace that rounds prices leaves whole ones alone.
void SiteWays::forget(const ListingValue& way) {
    differing_.removeIf([&way](const CardRun& run) { return run.look.ways().contains(way); });
    QStringList entries = KNOWN_WAYS.read(settings_);
    if (!entries.contains(to_entry(way))) return;
    entries.removeIf([&way](const QString& entry) { return name_in(entry) == way.name; });
    KNOWN_WAYS.write(settings_, entries);
}

LookLessons SiteWays::lessons() const {
    LookLessons lessons{.ways = names()};
    for (const auto& [save, times] : unopened_.asKeyValueRange())
        if (times >= ENOUGH_UNOPENED) lessons.unopened.append(save);
    return lessons;
}
