#include "queue/run_tally.h"

#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

void RunTally::begin() {
    outcomes_.clear();
    given_up_.clear();
}

void RunTally::add(const QList<Card*>& cards) {
    for (const Card* const card : cards) outcomes_.insert(card->id, CardStatus::None);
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

int RunTally::count(CardStatus::Kind outcome) const { return static_cast<int>(std::ranges::count(outcomes_, outcome)); }

bool RunTally::is_worth_telling() const {
    const bool has_news = count(CardStatus::None) + count(CardStatus::Cancelled) < total();
    return has_news && given_up_.size() < outcomes_.size();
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
