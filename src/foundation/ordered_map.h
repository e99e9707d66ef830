#pragma once

#include <QList>
#include <QString>
#include <QStringList>

#include <algorithm>
#include <initializer_list>
#include <optional>
#include <utility>

/// Small map with string keys that preserves insertion order. Copies are cheap.
template <typename Value>
class OrderedMap {
public:
    using Entry = std::pair<QString, Value>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> entries) : entries_(entries) {}

    std::optional<Value> find(QStringView key) const {
        const auto entry = position(key);
        return entry == end() ? std::nullopt : std::optional<Value>(entry->second);
    }
    Value value(QStringView key, const Value& fallback = {}) const {
        const auto entry = position(key);
        return entry == end() ? fallback : entry->second;
    }
    bool contains(QStringView key) const { return position(key) != end(); }

    /// Replaces the value of an existing key or appends a new key.
    void set(const QString& key, const Value& value) {
        const auto entry = position(key);
        if (entry == end())
            entries_.append({key, value});
        else
            entries_[entry - begin()].second = value;
    }

    /// Inserts a new key at `index`, or at the end if the map is shorter. The map must not contain the key.
    void insert(qsizetype index, const QString& key, const Value& value) {
        entries_.insert(std::min(index, size()), {key, value});
    }

    void remove(QStringView key) {
        entries_.removeIf([key](const Entry& entry) { return entry.first == key; });
    }

    QStringList keys() const {
        QStringList keys;
        keys.reserve(size());
        for (const Entry& entry : entries_) keys.append(entry.first);
        return keys;
    }

    qsizetype size() const { return entries_.size(); }
    bool empty() const { return entries_.isEmpty(); }
    auto begin() const { return entries_.cbegin(); }
    auto end() const { return entries_.cend(); }

    friend bool operator==(const OrderedMap& left, const OrderedMap& right) { return left.entries_ == right.entries_; }

private:
    auto position(QStringView key) const {
        return std::find_if(begin(), end(), [key](const Entry& entry) { return entry.first == key; });
    }

    QList<Entry> entries_;
};
