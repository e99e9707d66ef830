/*
 * Rebuilds the choice from the offered items, so that it keeps their order and contains nothing
 * else.
 */
#include "store/records/selection.h"

void Selection::set(const QString& item, bool is_chosen) {
    QStringList items = chosen_;
    items.removeAll(item);
    if (is_chosen) items.append(item);
    choose_only(items);
}

void Selection::set_keeping_one(const QString& item, bool is_chosen) {
    if (is_chosen || chosen_ != QStringList{item}) set(item, is_chosen);
}

void Selection::choose_only(const QStringList& items) {
    // `items` must not refer to chosen_ itself, which is emptied before `items` is read.
    chosen_.clear();
    for (const QString& item : offered_)
        if (items.contains(item)) chosen_.append(item);
}

void Selection::flip() {
    const QStringList before = chosen_;
    chosen_ = offered_;
    chosen_.removeIf([&before](const QString& item) { return before.contains(item); });
    // Reached if everything was chosen before. If nothing is offered, the choice stays empty.
    if (chosen_.isEmpty()) choose_first();
}
