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
constexpr int LONGEST_LOCK_MS = 10000;

}  // namespace

CardLoader::CardLoader(CardSaver& saver, CardDeck& deck, QObject* parent)
    : QObject(parent), saver_(saver), deck_(deck) {
    connect(&timer_, &QTimer::timeout, this, &CardLoader::process_batch);
}

qsizetype CardLoader::start() {
    ids_ = saver_.card_ids();
    processed_ = 0;
    since_progress_.start();
    problems_.clear();
    if (!ids_.isEmpty()) timer_.start(0);
    return ids_.size();
}

void CardLoader::stop() { timer_.stop(); }

void CardLoader::process_batch() {
    QElapsedTimer spent;
    spent.start();
    while (processed_ < ids_.size() && spent.elapsed() < BATCH_MS) {
        const QStringList ids = ids_.mid(processed_, STEP);
        try {
            const QList<StoredCard> cards = saver_.load_cards(ids);
            for (const StoredCard& card : cards)
                if (!card.data) problems_.append(u"Card ID '%1' failed: its stored record is damaged"_s.arg(card.id));
            deck_.append_stored_cards(cards);
            since_progress_.start();
        } catch (const std::exception& error) {
            const bool may_pass = dynamic_cast<const StoreLocked*>(&error) != nullptr;
            if (may_pass && !since_progress_.hasExpired(LONGEST_LOCK_MS)) return;  // the next turn tries again
            problems_.append(u"Card IDs '%1' failed: %2"_s.arg(ids.join(u", "_s), QString::fromUtf8(error.what())));
            log_warning(problems_.last());
        }
        processed_ += ids.size();
    }
    emit progress(static_cast<int>(processed_), static_cast<int>(ids_.size()));
    if (processed_ < ids_.size()) return;
    timer_.stop();
    deck_.renumber();
    emit finished(std::exchange(problems_, {}));
}
