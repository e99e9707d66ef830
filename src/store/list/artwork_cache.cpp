#include "store/list/artwork_cache.h"

#include "foundation/background_task.h"
#include "foundation/task_pools.h"

namespace {

constexpr qsizetype MAX_KILOBYTES = 100'000;

}  // namespace

ArtworkCache::ArtworkCache(qreal pixel_ratio, QObject* parent)
    : QObject(parent), pixel_ratio_(pixel_ratio), details_(MAX_KILOBYTES) {}

void ArtworkCache::insert(const QString& path, const artwork::Details& details) {
    details_.insert(path, new artwork::Details(details), 1 + details.thumbnail.sizeInBytes() / 1024);
    emit updated(path);
}

void ArtworkCache::refresh(const QString& path) {
    if (path.isEmpty() || pending_.contains(path)) return;
    pending_.insert(path);
    run_in_background(
        pools::artwork_task_runner(path), this,
        [path, ratio = pixel_ratio_] { return artwork::read_details(path, ratio); },
        [this, path](const artwork::Details& details) {
            pending_.remove(path);
            insert(path, details);
        });
}

void ArtworkCache::assign(Card& card, ArtworkSide side, const QString& path, const OnChecked& on_checked) {
    const int choice = ++last_choice_;
    pending_assignments_[{card.id, side}] = choice;
    run_in_background(
        pools::artwork_task_runner(path), &card, [path] { return artwork::inspect(path); },
        [this, &card, side, path, on_checked, choice](const artwork::Inspection& inspection) {
            const auto last = pending_assignments_.find({card.id, side});
            if (last == pending_assignments_.end() || last->second != choice) return;
            pending_assignments_.erase(last);
            on_checked(inspection);
            if (inspection.verdict == artwork::Verdict::Rejected) return;
            const QString old_path = card.artwork(side);
            card.set_artwork(side, inspection.path);
            decode(card, side, path, old_path, on_checked);
        });
}

void ArtworkCache::unassign(Card& card, ArtworkSide side) {
    pending_assignments_.erase({card.id, side});
    card.set_artwork(side, {});
}

void ArtworkCache::decode(Card& card, ArtworkSide side, const QString& path, const QString& old_path,
                          const OnChecked& on_checked) {
    run_in_background(
        pools::artwork_task_runner(path), &card, [path, ratio = pixel_ratio_] { return artwork::decode(path, ratio); },
        [this, &card, side, old_path, on_checked,
         new_path = card.artwork(side)](const artwork::DecodedArtwork& decoded) {
            if (decoded.inspection.verdict != artwork::Verdict::Rejected) {
                insert(new_path, {true, decoded.inspection, decoded.thumbnail, decoded.fingerprint});
                return;
            }
            if (card.artwork(side) != new_path) return;  // the user has since replaced or removed the file
            card.set_artwork(side, old_path);
            if (!pending_assignments_.contains({card.id, side})) on_checked(decoded.inspection);
        });
}
