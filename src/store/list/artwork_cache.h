#pragma once

#include "store/artwork/artwork.h"
#include "store/list/card.h"

#include <QCache>
#include <QObject>

#include <functional>
#include <map>
#include <utility>

/// What the cards' artwork files hold, read in the background: a folder on a network can take seconds. Small pictures
/// that were read once are kept as long as memory allows.
class ArtworkShelf : public QObject {
    Q_OBJECT

public:
    using Tell = std::function<void(const artwork::Inspection&)>;

    explicit ArtworkShelf(qreal pixel_ratio = 1, QObject* parent = nullptr);

    /// What is known of a file; nothing while it has not been looked at.
    const artwork::Look* find(const QString& path) const { return looks_.object(path); }
    void look(const QString& path);  ///< answers with looked(); one look at a time for each file

    /// Gives the card a file that the user chose, once its name, size and header are good: the card may be run, saved
    /// or duplicated before the picture is decoded. `tell` gets what became of it, twice when the picture proves
    /// unreadable after all: the card has its old artwork back then. The user's last choice holds, however long the
    /// checks take; nothing is told of an earlier one.
    void offer(Card& card, ArtworkSide side, const QString& path, const Tell& tell);
    void remove(Card& card, ArtworkSide side);  ///< that the user wants none is a choice, too

signals:
    void looked(const QString& path);

private:
    using Place = std::pair<QString, ArtworkSide>;  ///< by the card's id: a card may go while its file is checked

    void take_in(Card& card, ArtworkSide side, const QString& path, const QString& old_path, const Tell& tell);
    void keep(const QString& path, const artwork::Look& look);

    const qreal pixel_ratio_;
    QCache<QString, artwork::Look> looks_;
    QSet<QString> awaited_;
    std::map<Place, int> choices_;  ///< the number of the last one, while it is being checked
    int last_choice_ = 0;
};
