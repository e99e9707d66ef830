#include "store/card_loader.h"

#include "foundation/debug_log.h"
#include "store/card_deck.h"
#include "store/card_saver.h"

#include <QElapsedTimer>

#include <exception>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype STEP = 20;
constexpr int BATCH_MS = 10;  // a turn also shows what came, and a hand notices 50
constexpr int WORTH_TELLING_MS = 5000;

}  // namespace

CardLoader::CardLoader(CardSaver& saver, CardDeck& deck, QObject* parent)
    : QObject(parent), saver_(saver), deck_(deck) {
    connect(&timer_, &QTimer::timeout, this, &CardLoader::process_batch);
}

bool CardLoader::start() {
    ids_.reset();
    processed_ = 0;
    since_progress_.start();
    has_told_ = false;
    problems_.clear();
    try {
        ids_ = saver_.card_ids();
        if (ids_->isEmpty()) return false;
    } catch (const StoreLocked&) {
        log_debug(u"CardLoader: another program holds the store"_s);
    }
    timer_.start(0);
    return true;
}

void CardLoader::stop() { timer_.stop(); }

void CardLoader::process_batch() {
    QElapsedTimer spent;
    spent.start();
    try {
        if (!ids_) ids_ = saver_.card_ids();
        while (processed_ < ids_->size() && spent.elapsed() < BATCH_MS) load_next();
    } catch (const StoreLocked& lock) {
        return wait_for_store(QString::fromUtf8(lock.what()));
    } catch (const std::exception& error) {
        problems_.append(QString::fromUtf8(error.what()));
        ids_.emplace();
    }
    since_progress_.start();
    timer_.setInterval(0);
    emit progress(static_cast<int>(processed_), static_cast<int>(ids_->size()));
    if (processed_ < ids_->size()) return;
    timer_.stop();
    deck_.renumber();
    emit finished(std::exchange(problems_, {}));
}

void CardLoader::load_next() {
    const QStringList ids = ids_->mid(processed_, STEP);
    try {
        const QList<StoredCard> cards = saver_.load_cards(ids);
        for (const StoredCard& card : cards)
            if (!card.data) problems_.append(u"Card ID '%1' failed: its stored record is damaged"_s.arg(card.id));
        deck_.append_stored_cards(cards);
    } catch (const StoreLocked&) {
        throw;
    } catch (const std::exception& error) {
        problems_.append(u"Card IDs '%1' failed: %2"_s.arg(ids.join(u", "_s), QString::fromUtf8(error.what())));
        log_warning(problems_.last());
    }
    processed_ += ids.size();
}

/// The next turn tries again; after some seconds the user is told and works on, and a try each second is enough.
void CardLoader::wait_for_store(const QString& reason) {
    if (!since_progress_.hasExpired(WORTH_TELLING_MS)) return;
    timer_.setInterval(1000);
    if (!std::exchange(has_told_, true)) emit held_up(reason);
}
