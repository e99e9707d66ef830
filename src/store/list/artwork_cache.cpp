#include "store/list/artwork_cache.h"

#include "foundation/background_task.h"
#include "foundation/task_pools.h"

namespace {

constexpr qsizetype MOST_KILOBYTES = 100'000;

}  // namespace

ArtworkShelf::ArtworkShelf(qreal pixel_ratio, QObject* parent)
    : QObject(parent), pixel_ratio_(pixel_ratio), looks_(MOST_KILOBYTES) {}

void ArtworkShelf::keep(const QString& path, const artwork::Look& look) {
    looks_.insert(path, new artwork::Look(look), 1 + look.thumbnail.sizeInBytes() / 1024);
    emit looked(path);
}

void ArtworkShelf::look(const QString& path) {
    if (path.isEmpty() || awaited_.contains(path)) return;
    awaited_.insert(path);
    run_in_background(
        pools::folder_of(path), this, [path, ratio = pixel_ratio_] { return artwork::look(path, ratio); },
        [this, path](const artwork::Look& look) {
            awaited_.remove(path);
            keep(path, look);
        });
}

void ArtworkShelf::offer(Card& card, ArtworkSide side, const QString& path, const Tell& tell) {
    const int choice = ++last_choice_;
    choices_[{card.id, side}] = choice;
    run_in_background(
        pools::folder_of(path), &card, [path] { return artwork::inspect(path); },
        [this, &card, side, path, tell, choice](const artwork::Inspection& inspection) {
            const auto last = choices_.find({card.id, side});
            if (last == choices_.end() || last->second != choice) return;
            choices_.erase(last);
            tell(inspection);
            if (inspection.verdict == artwork::Verdict::Rejected) return;
            const QString old_path = card.artwork(side);
            card.set_artwork(side, inspection.path);
            take_in(card, side, path, old_path, tell);
        });
}

void ArtworkShelf::remove(Card& card, ArtworkSide side) {
    choices_.erase({card.id, side});
    card.set_artwork(side, {});
}

void ArtworkShelf::take_in(Card& card, ArtworkSide side, const QString& path, const QString& old_path,
                           const Tell& tell) {
    run_in_background(
        pools::folder_of(path), &card, [path, ratio = pixel_ratio_] { return artwork::take_in(path, ratio); },
        [this, &card, side, old_path, tell, taken = card.artwork(side)](const artwork::Intake& intake) {
            if (intake.inspection.verdict != artwork::Verdict::Rejected)
                return keep(taken, {true, intake.inspection, intake.thumbnail, intake.mark});
            if (card.artwork(side) != taken) return;  // the user has chosen another one meanwhile
            card.set_artwork(side, old_path);
            if (!choices_.contains({card.id, side})) tell(intake.inspection);
        });
}
