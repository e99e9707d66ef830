#include "queue/queue_tally.h"

#include "store/list/listing_numbers.h"

#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

void QueueTally::begin(Start start) {
    start_ = start;
    outcomes_.clear();
    cancelled_.clear();
    missing_images_.clear();
    reported_.clear();
}

void QueueTally::add(const QList<Card*>& cards) {
    for (const Card* const card : cards) {
        outcomes_.insert(card->id, CardStatus::None);
        missing_images_.remove(card->id);
    }
}

void QueueTally::forget(const QList<Card*>& cards) {
    for (const Card* const card : cards) {
        outcomes_.remove(card->id);
        cancelled_.remove(card->id);
    }
}

void QueueTally::record(const Card& card, const CardStatus& status) {
    if (!status.is_final() || !outcomes_.contains(card.id)) return;
    outcomes_[card.id] = status.kind();
    if (status.kind() == CardStatus::Cancelled) cancelled_.insert(card.id);
}

/// Records the missing file of a skipped listing. Ignores listings for which no image is chosen, since the user hasn't
/// finished them.
void QueueTally::record_missing_image(const Card& card) {
    if (const QString& image = card.artwork(ArtworkSide::Front); !image.isEmpty())
        missing_images_.insert(card.id, image);
}

void QueueTally::record_reported(const QList<Card*>& cards) {
    for (const Card* const card : cards) reported_.insert(card->id);
}

int QueueTally::count(CardStatus::Kind outcome) const {
    return static_cast<int>(std::ranges::count(outcomes_, outcome));
}

bool QueueTally::is_worth_reporting() const {
    if (has_single_listing() && reported_.contains(outcomes_.constBegin().key())) return false;
    const bool has_news = count(CardStatus::None) + count(CardStatus::Cancelled) < total();
    return has_news && cancelled_.size() < outcomes_.size();
}

QList<Card*> QueueTally::cards_to_report(QList<Card*> cards) const {
    if (has_single_listing()) cards.removeIf([this](const Card* card) { return !outcomes_.contains(card->id); });
    return cards;
}

QString QueueTally::text() const {
    const std::pair<CardStatus::Kind, QString> outcomes[] = {{CardStatus::Success, u"%1 succeeded"_s},
                                                             {CardStatus::Unconfirmed, u"%1 may have been submitted"_s},
                                                             {CardStatus::Failed, u"%1 failed"_s},
                                                             {CardStatus::Skipped, u"%1 skipped"_s},
                                                             {CardStatus::Cancelled, u"%1 cancelled"_s}};
    QStringList parts;
    for (const auto& [outcome, text] : outcomes)
        if (const int cards = count(outcome); cards > 0) parts.append(text.arg(cards));
    return parts.join(u", "_s);
}

QueueMessage QueueTally::message(const QString& cards_to_check, const QList<Card*>& cards) const {
    QList<Card*> skipped = cards;
    skipped.removeIf([this](const Card* card) {
        const auto image = missing_images_.constFind(card->id);
        return image == missing_images_.end() || *image != card->artwork(ArtworkSide::Front) || card->is_edit_mode();
    });
    QStringList details{cards_to_check};
    if (!skipped.isEmpty())
        details.append(u"Skipped because the image file is missing: %1."_s.arg(numbers_of(skipped)));
    details.removeAll(QString());
    return {u"Queue Complete"_s, u"All listings in the queue have been processed: %1."_s.arg(text()),
            details.join(u'\n')};
}
