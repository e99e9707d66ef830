#pragma once

#include <QStringList>

/// What somebody chose of the things that a list offers. It keeps the list's order, however they were chosen.
class Selection {
public:
    Selection() = default;
    explicit Selection(const QStringList& offered) : offered_(offered), chosen_(offered) {}

    const QStringList& offered() const { return offered_; }
    const QStringList& chosen() const { return chosen_; }
    bool has(const QString& item) const { return chosen_.contains(item); }
    bool has_all() const { return chosen_.size() == offered_.size(); }

    void set(const QString& item, bool is_chosen);
    void set_keeping_one(const QString& item, bool is_chosen);  ///< the last one stays chosen
    void choose_only(const QStringList& items);                 ///< those of them that are offered
    void choose_first() { choose_only(offered_.mid(0, 1)); }
    void set_all(bool are_chosen) { chosen_ = are_chosen ? offered_ : QStringList(); }
    void flip();  ///< chooses the first one where none would be left

    bool operator==(const Selection&) const = default;

private:
    QStringList offered_;
    QStringList chosen_;
};
