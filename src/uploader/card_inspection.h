#pragma once

#include "store/card_deck.h"
#include "store/template_store.h"
#include "uploader/run_checks.h"
#include "uploader/template_facts.h"

#include <QHash>
#include <QList>
#include <QObject>
#include <QSet>
#include <QWidget>

#include <functional>

/// Finds out whether cards can run, and tells the user what keeps them from it. GUI thread only.
class CardInspection : public QObject {
    Q_OBJECT

public:
    CardInspection(const CardDeck& deck, const TemplateStore& templates, QWidget* page);

    const TemplateFacts& facts_of(const Card& card) const;  ///< of its template

    struct CheckedCard {
        Card* card;
        run_checks::ArtworkProblem problem;
    };
    void check_artworks(const Card* single, const QList<Card*>& cards,
                        const std::function<void(const QList<CheckedCard>&)>& answer);
    bool is_under_way() const { return !searches_.isEmpty(); }
    void give_up() { searches_.clear(); }  ///< no answer follows

    Card* find_incomplete_card(const QList<Card*>& cards) const;

    // For the messages about Run All
    QString what_listings_lack() const;
    QString cards_to_look_at() const;

private:
    QString cards_with_unusable_artwork() const;
    QString left_out_cards() const;
    bool validate_brand_title_for_card(const Card& card) const;

    const CardDeck& deck_;
    const TemplateStore& templates_;
    QWidget* const page_;
    mutable SharedTemplates known_templates_;      ///< whose facts are kept
    mutable QHash<QString, TemplateFacts> facts_;  ///< worked out when first asked for
    QSet<const Card*> searches_;                   ///< for the artworks of these single cards, or of Run All's (null)
};
