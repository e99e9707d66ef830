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

void RunTally::note(const Card& card, const CardStatus& status) {
    if (!status.is_final() || !outcomes_.contains(card.id)) return;
    outcomes_[card.id] = status.kind();
    if (status.kind() == CardStatus::Cancelled) given_up_.insert(card.id);
}

int RunTally::count(CardStatus::Kind outcome) const { return static_cast<int>(std::ranges::count(outcomes_, outcome)); }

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
