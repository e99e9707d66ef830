#pragma once

#include "store/artwork/artwork.h"
#include "store/list/card.h"

#include <QCache>
#include <QObject>

#include <functional>
#include <map>
#include <utility>

/// Cache of thumbnails and other details of the cards' artwork files. Files are read in the background, since a network
/// folder can take seconds to respond.
class ArtworkCache : public QObject {
    Q_OBJECT

public:
    using OnChecked = std::function<void(const artwork::Inspection&)>;

    explicit ArtworkCache(qreal pixel_ratio = 1, QObject* parent = nullptr);

    /// Returns the details of a file, or null if they aren't in the cache.
    const artwork::Details* find(const QString& path) const { return details_.object(path); }
    void refresh(const QString& path);  ///< reads the file unless it is already being read, then emits updated()

    /// Checks the file's name, size and header, and passes the result to `on_checked`. Sets the card's artwork if the
    /// file is valid, and only then decodes the picture, which takes longer. If decoding fails and the user has made no
    /// other choice since, the card gets its previous artwork back, and `on_checked` is called a second time. If the
    /// user chooses another file before the first check is complete, the earlier choice is ignored.
    void assign(Card& card, ArtworkSide side, const QString& path, const OnChecked& on_checked);
    void unassign(Card& card, ArtworkSide side);  ///< removes the artwork, and cancels a pending assign()

signals:
    void updated(const QString& path);

private:
    using CardSide = std::pair<QString, ArtworkSide>;  ///< contains the card's ID, since the card itself may be deleted

    void decode(Card& card, ArtworkSide side, const QString& path, const QString& old_path,
                const OnChecked& on_checked);
    void insert(const QString& path, const artwork::Details& details);

    const qreal pixel_ratio_;
    QCache<QString, artwork::Details> details_;
    QSet<QString> pending_;
    /// Sequence number of the pending assign() call for each side of a card. The results of earlier calls are ignored.
    std::map<CardSide, int> pending_assignments_;
    int last_choice_ = 0;
};
