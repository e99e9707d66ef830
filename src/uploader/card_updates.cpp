#include "uploader/card_updates.h"

#include "cards/card_widget.h"
#include "foundation/background_task.h"

namespace {
constexpr int CARDS_A_TURN = 40;  // each is laid out and drawn afterwards, which takes longer than the change
}

CardUpdates::CardUpdates() {
    next_turn_.setSingleShot(true);
    connect(&next_turn_, &QTimer::timeout, this, &CardUpdates::work);
}

void CardUpdates::for_each(const QList<CardWidget*>& cards, Change change) {
    const auto shared = std::make_shared<const Change>(std::move(change));
    for (CardWidget* const card : cards) steps_.push_back({card, shared});
    if (!next_turn_.isActive()) work();
}

void CardUpdates::finish(const CardWidget& card) {
    std::deque<Step> rest;
    std::deque<Step> due;
    for (Step& step : steps_) (step.card == &card ? due : rest).push_back(std::move(step));
    steps_ = std::move(rest);
    for (const Step& step : due) (*step.change)(*step.card);
}

void CardUpdates::work() {
    for (int count = 0; count < CARDS_A_TURN && !steps_.empty(); ++count) {
        const Step step = std::move(steps_.front());
        steps_.pop_front();
        if (step.card) log_failures([&step] { (*step.change)(*step.card); });
    }
    if (!steps_.empty()) next_turn_.start(0);
}
