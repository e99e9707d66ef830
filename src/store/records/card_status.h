#pragma once

#include <QLatin1StringView>
#include <QString>

/// What people read about a design that may be on the marketplace though nobody saw it arrive.
inline constexpr QLatin1StringView MAYBE_SUBMITTED{
    "The listing may already have been submitted. Check the marketplace before running it again."};

/// What became of a card's last run, or how far the present one is. Files hold it as a text; one that this version
/// doesn't know stays as it is.
class CardStatus {
public:
    enum Kind {
        None,
        Queued,
        Running,  ///< its text is the run's latest message
        Success,
        Failed,
        Unproven,  ///< the run ended before it saw what became of the design
        Cancelled,
        Cancelling,  ///< deleted by the user: it goes when its run has ended
        Skipped,
        Unknown
    };

    CardStatus(Kind kind = None);  // NOLINT: a kind is a status
    static CardStatus running(const QString& message);
    static CardStatus from_text(const QString& text);

    Kind kind() const { return kind_; }
    const QString& text() const { return text_; }

    /// The card stays as it is until the user runs it again.
    bool is_final() const;

    bool operator==(const CardStatus&) const = default;

private:
    CardStatus(Kind kind, const QString& text) : kind_(kind), text_(text) {}

    Kind kind_;
    QString text_;
};
