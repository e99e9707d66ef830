#pragma once

#include "queue/run_blocker.h"
#include "queue/template_facts.h"
#include "store/list/card_deck.h"
#include "store/templates/template_store.h"

#include <QHash>
#include <QList>
#include <QObject>
#include <QPointer>
#include <QSet>
#include <QSettings>
#include <QTimer>

#include <functional>
#include <memory>

/// Rules for which cards can run, and the questions to ask the user before they do. GUI thread only.
class RunEligibility : public QObject {
    Q_OBJECT

public:
    /// Reason for the check. `All` skips uploaded cards, `Single` may run them again, and `Turn` rechecks a queued
    /// card, which may have changed since it was queued.
    enum class Trigger { All, Single, Turn };

    RunEligibility(const QSettings& settings, CardDeck& deck, const TemplateStore& templates);

    const TemplateFacts& template_facts(const Card& card) const;

    /// Returns the main reason why the card can't run now; kind `None` if it can. With `Single`, `Unconfirmed` only
    /// needs the user's approval. Uses the results of the last artwork check or, for `Turn`, ignores them.
    RunBlocker blocker_of(const Card& card, Trigger trigger = Trigger::All) const;

    // Questions that the user must answer before a run, and the answers
    bool may_unpublish(const Card& card) const;      ///< whether a run could turn the published design into a draft
    QueueQuestion question_about(Card& card) const;  ///< question before a single run; has no text if none is needed
    QString confirmation_text(const QList<Card*>& ready, const std::function<bool(const Card&)>& is_hidden) const;
    void record_approval(const QList<Card*>& cards);  ///< remembers what the user has confirmed for these cards
    void clear_approvals();  ///< call this at the end of the queue, so that the next run asks again

    /// Returns the index of the first required language whose Brand or Title is missing, or English if the card is
    /// complete.
    int language_to_complete(const Card& card) const;

    /// Returns what Run All needs but the user hasn't entered yet, such as "No template" or "Brand or Title missing in
    /// German". Doesn't check whether the artwork files and the template still exist.
    QStringList missing_parts(const Card& card) const;
    QStringList artwork_warnings(const Card& card) const;  ///< minor problems that the last artwork check found

    /// Callback that receives the checked cards. Omits cards that were deleted during the check, and cards for which a
    /// newer submission was found, for example one from another computer.
    using OnChecked = std::function<void(const QList<Card*>& cards)>;

    // The check_ functions check the artwork files, and whether the store contains newer submissions of the cards.
    void check_run_all(const QList<Card*>& cards, const OnChecked& on_checked) {
        start_check(nullptr, cards, on_checked);
    }
    void check_single(Card& card, const OnChecked& on_checked) { start_check(&card, {&card}, on_checked); }
    bool is_checking() const { return !pending_checks_.isEmpty(); }
    void cancel();  ///< drops all pending checks without calling their callbacks

    // Texts for the messages after any queue and when Run All finds nothing to run; empty if there is nothing to report
    QString nothing_to_run_text() const;
    QString cards_to_check_text(const QList<Card*>& cards) const;

signals:
    /// Tells whether to show the busy cursor. Emitted when pre-run checks start, end or are cancelled, and when a
    /// message explains the wait.
    void busy_changed(bool is_busy);
    /// Emitted after busy_changed(false) if folders with artwork, such as network folders, don't respond. `folders`
    /// contains one path per line.
    void folders_unresponsive(const QString& folders);

private:
    struct PendingCheck {
        const Card* single;  ///< card of a single run; null for Run All
        int number;          ///< identifies the check, since a cancelled check may end after the next one has started
        QList<QPointer<Card>> cards;
        QList<CardRecord> records;  ///< the cards' data at the start of the check
        OnChecked on_checked;
    };

    void start_check(const Card* single, const QList<Card*>& cards, const OnChecked& on_checked);
    bool is_current(const PendingCheck& check) const { return pending_checks_.value(check.single) == check.number; }
    QTimer* create_folder_timer(const PendingCheck& check, const std::shared_ptr<const int>& progress);
    void finish(const PendingCheck& check, const QList<RunBlocker>& findings);
    RunBlocker blocker_at_turn(const Card& card) const;
    bool has_template(const Card& card) const;
    RunBlocker find_missing_data(const Card& card) const;
    QStringList incomplete_languages(const Card& card) const;
    QString find_undelivered_texts(const Card& card) const;
    QList<TemplateFacts::Need> required_languages(const Card& card) const;
    bool publishes() const;
    bool is_unapproved_edit(const Card& card) const;
    OrderedMap<QStringList> unapproved_offers(const Card& card) const;
    QString describe_uploaded(const QList<Card*>& cards) const;
    QString resubmission_text(const QList<Card*>& cards) const;
    QString extra_offers_text(const QList<Card*>& cards) const;
    /// Returns a text that lists cards by the reason why they can't run: first for the reasons in `first`, then for
    /// those in `rest`. A line between them lists the cards with unfinished edits.
    QString list_cards(const QList<Card*>& cards, const QList<RunBlocker::Kind>& first,
                       const QList<RunBlocker::Kind>& rest = {}) const;

    const QSettings& settings_;
    CardDeck& deck_;
    const TemplateStore& templates_;
    mutable SharedTemplates cached_templates_;        ///< templates for which `facts_` is valid
    mutable QHash<QString, TemplateFacts> facts_;     ///< facts by template ID, computed on first use
    QHash<const Card*, RunBlocker> artwork_results_;  ///< results of the last artwork check
    QHash<const Card*, QString> approved_drafts_;     ///< edit URLs of designs that the user allows to become drafts
    QSet<const Card*> approved_resubmissions_;  ///< cards that may run again although they may have been submitted
    /// Whether the user has approved saving edited drafts as drafts again. This needs approval, because the user may
    /// have published them on the marketplace in the meantime.
    bool are_draft_edits_approved_ = false;
    OrderedMap<QStringList> approved_offers_;  ///< markets outside the template that the user has approved, by product
    QHash<const Card*, int> pending_checks_;   ///< ID of each card's pending check; a null key stands for Run All
    int last_check_ = 0;
};
