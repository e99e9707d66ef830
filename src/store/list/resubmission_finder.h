#pragma once

#include "store/database/known_submissions.h"

#include <QDeadlineTimer>
#include <QList>
#include <QMultiHash>
#include <QObject>
#include <QTimer>

#include <chrono>
#include <functional>

class Card;
class CardDeck;
class CardSaver;
struct StoreReport;

/// Finds new listings whose content was submitted before, for example because a workbook was imported twice, so that
/// they aren't published again. The earlier listings may have been deleted, so it also reads past submissions from the
/// store. GUI thread only.
class ResubmissionFinder : public QObject {
    Q_OBJECT

public:
    ResubmissionFinder(CardSaver& saver, const CardDeck& deck);

    /// Reads past submissions from the store. Calls `on_done` after the first attempt, even if it failed. If nothing
    /// has been read yet and the store is unavailable, for example locked, retries in the background.
    void read(const std::function<void()>& on_done = {});

    /// Updates the known submissions before a run. If another program has replaced the store's file, also merges the
    /// submissions in the new file into the card list.
    ///
    /// Calls `on_done` on success, or if the store still can't be read after `timeout`. Always calls it within a few
    /// seconds, since a single attempt can hang if the disk doesn't respond.
    void update_known_submissions(std::chrono::milliseconds timeout, const std::function<void()>& on_done);
    bool is_ready() const { return is_ready_; }  ///< whether the latest check of the store has succeeded

    /// Returns the known submissions, except those read from the stored records of cards in the list, since the cards
    /// themselves are more up to date.
    QList<PastSubmission> submissions_outside_list() const;
    /// Replaces the known submissions with those in `store` and `past`. Call this when another file has replaced the
    /// store's file: `store` contains the submissions in the new file, and `past` earlier ones that it may lack.
    void replace_known(const KnownSubmissions& store, const QList<PastSubmission>& past);

    struct Resubmissions {
        QList<Card*> cards = {};
        QDate last_day = {};     ///< date of the latest submission; invalid if unknown
        bool is_one_day = true;  ///< whether all cards were submitted on `last_day`
        bool is_certain = true;  ///< whether each card has an earlier submission whose `is_certain` is true

        QString verb() const;  ///< "was", "were" or "may have been", to be followed by a participle
    };
    enum class TemplateMatch { Any, Same };
    Resubmissions find_resubmissions(const QList<Card*>& cards, TemplateMatch match) const;

private:
    void check_store(const std::function<void()>& on_done);
    void check_until(const QDeadlineTimer& deadline, const std::function<void()>& on_done);
    void on_checked(const StoreReport& report, const std::function<void()>& on_done);
    PastSubmission* find(const PastSubmission& listing);
    void add(const PastSubmission& listing);
    void keep_earlier_version(const PastSubmission& sent);
    void add_missing_versions();

    CardSaver& saver_;
    const CardDeck& deck_;
    QMultiHash<QString, PastSubmission> stored_;  ///< known submissions by PastSubmission::id
    bool has_read_ = false;
    bool is_ready_ = false;
    QTimer retry_timer_;
};
