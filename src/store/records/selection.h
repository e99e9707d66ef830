#pragma once

#include <QStringList>

/// Items that the user has chosen from a list. They are kept in the list's order.
class Selection {
public:
    Selection() = default;
    explicit Selection(const QStringList& offered) : offered_(offered), chosen_(offered) {}

    const QStringList& offered() const { return offered_; }
    const QStringList& chosen() const { return chosen_; }
    bool has(const QString& item) const { return chosen_.contains(item); }
    bool has_all() const { return chosen_.size() == offered_.size(); }

    void set(const QString& item, bool is_chosen);
    void set_keeping_one(const QString& item, bool is_chosen);  ///< ignores an attempt to deselect the only chosen item
    void choose_only(const QStringList& items);                 ///< ignores items that aren't offered
    void choose_first() { choose_only(offered_.mid(0, 1)); }
    void set_all(bool are_chosen) { chosen_ = are_chosen ? offered_ : QStringList(); }
    void flip();  ///< inverts the choice; chooses the first item if none would be left

    bool operator==(const Selection&) const = default;

private:
    QStringList offered_;
    QStringList chosen_;
};
