#include "queue/site_ways.h"

#include "foundation/settings.h"

#include <utility>

namespace {

constexpr qsizetype ENOUGH_ALIKE = 3;
constexpr int ENOUGH_UNOPENED = 2;

const Setting<QStringList> KNOWN_WAYS{"MARKETPLACE_WAYS", {}};

}  // namespace

bool SiteWays::knows(const DesignLook& look) const { return KNOWN_WAYS.read(settings_).contains(look.way()); }

QList<CardRun> SiteWays::learn(const CardRun& run) {
    const DesignLook& look = run.look;
    if (look.finding == DesignLook::Broken) return {};
    if (look.finding == DesignLook::NotOpened) {
        ++unopened_[look.save.name()];
        return {};
    }
    unopened_.remove(look.save.name());
    if (!alike_.isEmpty() && alike_.first().look.way() != look.way()) alike_.clear();
    if (look.way().isEmpty() || knows(look)) return {};

    alike_.removeIf([&run](const CardRun& earlier) { return earlier.card == run.card; });
    alike_.append(run);
    if (alike_.size() < ENOUGH_ALIKE) return {};
    KNOWN_WAYS.write(settings_, KNOWN_WAYS.read(settings_) + QStringList{look.way()});
    return std::exchange(alike_, {});
}

LookLessons SiteWays::lessons() const {
    LookLessons lessons{.ways = KNOWN_WAYS.read(settings_)};
    for (const auto& [save, times] : unopened_.asKeyValueRange())
        if (times >= ENOUGH_UNOPENED) lessons.unopened.append(save);
    return lessons;
}
