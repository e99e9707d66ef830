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

/// Knows why cards do not run. GUI thread only.
class CardInspection : public QObject {
    Q_OBJECT

public:
    /// Who wants one listing by name gets it again, too. A card whose turn has come was let into the queue before, and
    /// may have changed since.
    enum class Start { All, Single, Turn };

    CardInspection(const QSettings& settings, CardDeck& deck, const TemplateStore& templates);

    const TemplateFacts& facts_of(const Card& card) const;  ///< of its template

    /// The first thing that keeps the card from running now. Its artworks count as they were at the last look.
    Obstacle obstacle_of(const Card& card, Start start = Start::All) const;

    // What the user has to agree to before listings run
    bool may_unpublish(const Card& card) const;  ///< an edit replaces the whole design: it would be a draft afterwards
    QueueQuestion question_about(Card& card) const;  ///< for one that runs alone; without a text there is none
    QString to_be_confirmed(const QList<Card*>& ready, const std::function<bool(const Card&)>& is_hidden) const;
    void agree(const QList<Card*>& cards);  ///< the user has, to all that these bring
    void forget_agreements();               ///< the queue is empty

    int language_to_complete(const Card& card) const;              ///< where its texts are missing
    QStringList complaints_about_artwork(const Card& card) const;  ///< which keep it from nothing; as at the last look

    /// Looks at the cards' artworks, and whether the store knows more of them than the list, then gives those that may
    /// still be meant: one that was sent meanwhile, on another computer, is not. `single` is the card that shall run
    /// alone, null for Run All.
    using Answer = std::function<void(const QList<Card*>&)>;
    void look_at_artworks(const Card* single, const QList<Card*>& cards, const Answer& answer);
    bool is_under_way() const { return !searches_.isEmpty(); }
    void give_up();  ///< no answer follows

    // For the messages about Run All; empty when there is nothing to say
    QString what_listings_lack() const;
    QString cards_to_look_at(const QList<Card*>& cards) const;

signals:
    void searching(bool is_under_way);         ///< a click may have its answer only after seconds
    void waiting_for(const QString& folders);  ///< which do not answer, such as some on a network

private:
    /// A look at artworks that is under way.
    struct Search {
        const Card* single;
        int number;  ///< one that was given up may answer after the next has begun
        QList<QPointer<Card>> cards;
        QList<CardRecord> records;  ///< as they were at the click
        Answer answer;
    };

    bool is_wanted(const Search& search) const { return searches_.value(search.single) == search.number; }
    QTimer* watch_silence(const Search& search, const std::shared_ptr<const int>& progress);
    void finish(const Search& search, const QList<Obstacle>& findings);
    Obstacle obstacle_at_turn(const Card& card) const;
    Obstacle find_gap(const Card& card) const;
    QString find_missed_texts(const Card& card) const;
    QList<TemplateFacts::Need> needed_texts(const Card& card) const;
    bool publishes() const;
    bool is_unasked_correction(const Card& card) const;
    OrderedMap<QStringList> unasked_offers(const Card& card) const;
    QString describe_uploaded(const QList<Card*>& cards) const;
    QString sent_before(const QList<Card*>& cards) const;
    QString offers_beside_templates(const QList<Card*>& cards) const;
    /// Those that have changes to send stand between the two.
    QString list_cards(const QList<Card*>& cards, const QList<Obstacle::Kind>& first,
                       const QList<Obstacle::Kind>& rest = {}) const;

    const QSettings& settings_;
    CardDeck& deck_;
    const TemplateStore& templates_;
    mutable SharedTemplates known_templates_;      ///< whose facts are kept
    mutable QHash<QString, TemplateFacts> facts_;  ///< worked out when first asked for
    QHash<const Card*, Obstacle> artworks_;        ///< what the last look at them found
    QHash<const Card*, QString> agreed_drafts_;    ///< and the published design that each may turn into a draft
    QSet<const Card*> agreed_repeats_;             ///< may be submitted already, and run again
    bool are_corrections_agreed_ = false;          ///< of drafts, which stay drafts
    OrderedMap<QStringList> agreed_offers_;        ///< which go on sale though no template has them any more
    QHash<const Card*, int> searches_;             ///< under way: the number of each, by its single card or null
    int last_search_ = 0;
};
