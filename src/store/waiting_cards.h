#pragma once

#include "foundation/files.h"
#include "store/card_store.h"

/// The cards that a locked store keeps waiting, in a file beside it. A program that ended before the store was free
/// would otherwise forget what is online already, and publish it again.
class WaitingCards {
public:
    explicit WaitingCards(const QString& store_path);

    void keep(const QList<StoredCard>& cards);  ///< just these; none: the file goes
    bool are_kept() const { return are_kept_; }
    void move_into(DatabaseManager& store);  ///< throws StoreLocked when that has to wait

private:
    UserFile file_;
    bool are_kept_ = false;
};
