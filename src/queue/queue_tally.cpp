#include "queue/queue_tally.h"

#include "store/list/listing_numbers.h"

#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

void RunTally::begin(Start start) {
    start_ = start;
    outcomes_.clear();
    given_up_.clear();
    lost_images_.clear();
    reported_.clear();
}

void RunTally::add(const QList<Card*>& cards) {
    for (const Card* const card : cards) {
        outcomes_.insert(card->id, CardStatus::None);
        lost_images_.remove(card->id);
    }
}

void RunTally::forget(const QList<Card*>& cards) {
    for (const Card* const card : cards) {
        outcomes_.remove(card->id);
        given_up_.remove(card->id);
    }
}

void RunTally::note(const Card& card, const CardStatus& status) {
    if (!status.is_final() || !outcomes_.contains(card.id)) return;
    outcomes_[card.id] = status.kind();
    if (status.kind() == CardStatus::Cancelled) given_up_.insert(card.id);
}

/// One that never had an image is still being made.
void RunTally::leave_out(const Card& card) {
    if (const QString& image = card.artwork(ArtworkSide::Front); !image.isEmpty()) lost_images_.insert(card.id, image);
}

void RunTally::note_reported(const QList<Card*>& cards) {
    for (const Card* const card : cards) reported_.insert(card->id);
}

int RunTally::count(CardStatus::Kind outcome) const { return static_cast<int>(std::ranges::count(outcomes_, outcome)); }

bool RunTally::is_worth_telling() const {
    if (has_single_listing() && reported_.contains(outcomes_.constBegin().key())) return false;
    const bool has_news = count(CardStatus::None) + count(CardStatus::Cancelled) < total();
    return has_news && given_up_.size() < outcomes_.size();
}

QList<Card*> RunTally::cards_to_report(QList<Card*> cards) const {
    if (has_single_listing()) cards.removeIf([this](const Card* card) { return !outcomes_.contains(card->id); });
    return cards;
}

QString RunTally::text() const {
    const std::pair<CardStatus::Kind, QString> outcomes[] = {{CardStatus::Success, u"%1 succeeded"_s},
                                                             {CardStatus::Unproven, u"%1 may have been submitted"_s},
                                                             {CardStatus::Failed, u"%1 failed"_s},
                                                             {CardStatus::Skipped, u"%1 skipped"_s},
                                                             {CardStatus::Cancelled, u"%1 cancelled"_s}};
    QStringList parts;
    for (const auto& [outcome, text] : outcomes)
        if (const int cards = count(outcome); cards > 0) parts.append(text.arg(cards));
    return parts.join(u", "_s);
}

QueueMessage RunTally::message(const QString& to_look_at, const QList<Card*>& cards) const {
    QList<Card*> left_out = cards;
    left_out.removeIf([this](const Card* card) {
        const auto image = lost_images_.constFind(card->id);
        return image == lost_images_.end() || *image != card->artwork(ArtworkSide::Front) || card->is_edit_mode();
    });
    QStringList details{to_look_at};
    if (!left_out.isEmpty()) details.append(u"Left out, as the image file is gone: %1."_s.arg(numbers_of(left_out)));
    details.removeAll(QString());
    return {u"Queue Complete"_s, u"All listings in the queue have been processed: %1."_s.arg(text()),
            details.join(u'\n')};
}
