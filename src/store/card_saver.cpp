#include "store/card_saver.h"

#include "foundation/debug_log.h"

using namespace Qt::StringLiterals;

namespace {
constexpr int GATHER_MS = 50;
}

CardSaver::CardSaver(DatabaseManager& store, QObject* parent) : QObject(parent), store_(store) {
    timer_.setSingleShot(true);
    timer_.setInterval(GATHER_MS);
    connect(&timer_, &QTimer::timeout, this, &CardSaver::flush);
}

void CardSaver::announce(const QString& card_id, int card_number, const CardRecord& record) {
    announced_[card_id] = {card_id, card_number, record};
    if (!timer_.isActive()) timer_.start();
}

void CardSaver::forget(const QString& card_id) { announced_.erase(card_id); }

bool CardSaver::flush() {
    timer_.stop();
    if (announced_.empty()) return true;
    QList<StoredCard> cards;
    for (const auto& [id, card] : announced_) cards.append(card);
    try {
        store_.save_many_cards(cards);
    } catch (const std::exception& error) {
        const QString reason = QString::fromUtf8(error.what());
        log_warning(u"%1 cards could not be saved: %2"_s.arg(cards.size()).arg(reason));
        emit failed(reason);
        return false;
    }
    announced_.clear();
    return true;
}

void CardSaver::close() {
    flush();
    store_.close();
}
