#pragma once

#include <QLatin1StringView>
#include <QString>

/// Message about a design that may already be on the marketplace.
inline constexpr QLatin1StringView MAYBE_SUBMITTED{
    "The listing may already have been submitted. Check the marketplace before running it again."};

/// Result of a card's last run, or progress of the current one. Stored as a string. A string that isn't a known
/// status, such as the error message of an import, is kept unchanged.
class CardStatus {
public:
    enum Kind {
        None,
        Queued,
        Running,  ///< the run is in progress; text() is its latest message
        Success,
        Failed,
        Unconfirmed,  ///< the run has ended, but the design may not be online as submitted
        Cancelled,
        Cancelling,  ///< the user has deleted the card, but its run has not ended yet
        Skipped,
        Unknown
    };

    CardStatus(Kind kind = None);  // NOLINT: implicit on purpose
    static CardStatus running(const QString& message);
    static CardStatus from_text(const QString& text);

    Kind kind() const { return kind_; }
    const QString& text() const { return text_; }

    /// Returns whether this is the final result of a run.
    bool is_final() const;

    bool operator==(const CardStatus&) const = default;

private:
    CardStatus(Kind kind, const QString& text) : kind_(kind), text_(text) {}

    Kind kind_;
    QString text_;
};
