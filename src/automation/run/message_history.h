#pragma once

#include <QList>
#include <QString>
#include <QStringList>

#include <functional>

/// Value that a run enters on a design's page, such as artwork, a price or a ticked box.
struct PageEntry {
    enum Kind { None, Artwork, Country, FitType, Color, BackgroundColor, Price };

    Kind kind = None;
    QString product{};  ///< product ID; empty for the listing's own artwork
    QString value{};    ///< color or fit type, or the market of a country or price

    bool operator==(const PageEntry&) const = default;
};

/// Messages that the page has shown, with the entries after which they appeared. They may explain why the page has
/// refused some of the entries. Those that also follow accepted entries, such as "Draft saved", explain nothing.
class MessageHistory {
public:
    /// Records the messages that have appeared since the latest entry began. `shown` contains all visible ones.
    void update(const QStringList& shown);
    void begin_entry(const PageEntry& entry);
    void record_refusal(const PageEntry& entry) { refused_.append(entry); }
    bool is_refused(const PageEntry& entry) const { return refused_.contains(entry); }

    /// Returns the latest messages that may explain why the page has refused this entry.
    QStringList explain(const PageEntry& entry) const;
    /// Returns the messages that may explain the refused entries of this kind, each only once.
    QStringList explain(PageEntry::Kind kind) const;
    /// Like explain(), but leaves out messages that an earlier call has returned.
    QStringList explain_once(PageEntry::Kind kind);

private:
    struct Response {
        PageEntry entry;
        PageEntry previous_entry;  ///< a slow page may have shown the messages only after the next entry
        QStringList messages;      ///< messages that were visible at the same time and have appeared after the entry
    };

    QStringList find(const std::function<bool(const Response&)>& is_meant) const;

    PageEntry entry_;
    PageEntry previous_entry_;
    QStringList shown_before_entry_;
    QStringList shown_;
    QStringList latest_;  ///< messages that appeared most recently
    QList<Response> responses_;
    QList<PageEntry> refused_;
    QStringList returned_;  ///< by explain_once()
};
