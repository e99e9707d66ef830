#include "uploader/card_loader.h"

#include "foundation/debug_log.h"
#include "uploader/card_list.h"

#include <QElapsedTimer>

#include <exception>

using namespace Qt::StringLiterals;

namespace {

constexpr int BATCH_SIZE = 10;
constexpr int BATCH_MS = 25;  // half of what a hand would notice

}  // namespace

CardLoader::CardLoader(CardList& list, QObject* parent) : QObject(parent), list_(list) {
    connect(&timer_, &QTimer::timeout, this, &CardLoader::process_batch);
}

void CardLoader::start(const QList<StoredCard>& cards) {
    waiting_.assign(cards.begin(), cards.end());
    total_ = static_cast<int>(cards.size());
    problems_.clear();
    timer_.start(0);
}

void CardLoader::stop() {
    timer_.stop();
    waiting_.clear();
}

void CardLoader::process_batch() {
    QElapsedTimer spent;
    spent.start();
    for (int i = 0; i < BATCH_SIZE && !waiting_.empty() && spent.elapsed() < BATCH_MS; ++i) {
        load(waiting_.front());
        waiting_.pop_front();
    }
    emit progress(total_ - static_cast<int>(waiting_.size()), total_);
    if (!waiting_.empty()) return;
    timer_.stop();
    list_.renumber_cards();
    emit finished(problems_);
}

void CardLoader::load(const StoredCard& card) {
    const auto skip = [&](const QString& reason) {
        problems_.append(u"Card ID '%1' failed: %2"_s.arg(card.id, reason));
    };
    if (!card.data) return skip(u"its stored record is damaged"_s);  // the store has logged the place
    try {
        if (!list_.has_card(card.id)) list_.append_stored_card(card.id, *card.data);
    } catch (const std::exception& error) {
        skip(QString::fromUtf8(error.what()));
        log_warning(problems_.last());
    }
}
