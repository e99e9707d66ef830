#include "uploader/card_updates.h"

#include "cards/card_widget.h"
#include "foundation/background_task.h"

#include <QElapsedTimer>

namespace {
constexpr int MOMENT_MS = 8;  // a drawn frame and the list's layout come on top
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
    QElapsedTimer timer;
    timer.start();
    while (!steps_.empty() && timer.elapsed() < MOMENT_MS) {
        const Step step = std::move(steps_.front());
        steps_.pop_front();
        if (step.card) log_failures([&step] { (*step.change)(*step.card); });
    }
    if (!steps_.empty()) next_turn_.start(0);
}
