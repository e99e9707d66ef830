/*
 * Requests promotions over HTTP and reports the outcome with a signal. start() sends the request
 * and starts a five-second timer. If the timer runs out, it aborts the reply, which makes the
 * reply emit finished(), so success, error and timeout all end in finish().
 */
#include "dashboard/promo_fetcher.h"

#include "foundation/endpoints.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>

#include <chrono>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

PromoFetcher::PromoFetcher(QNetworkAccessManager& network, QObject* parent) : QObject(parent), network_(network) {
    limit_.setSingleShot(true);
    limit_.setInterval(5s);
    connect(&limit_, &QTimer::timeout, this, [this] {
        if (reply_) reply_->abort();
    });
}

PromoFetcher::~PromoFetcher() {
    if (!reply_) return;
    // abort() emits finished(), which would otherwise call finish() and send a signal while this
    // object is being destroyed.
    reply_->disconnect(this);
    reply_->abort();
    reply_->deleteLater();
}

void PromoFetcher::start() {
    if (endpoints::maker().isEmpty()) {
        // Emitted before start() returns, so receivers must be connected before the call.
        emit promo_failed();
        return;
    }
    reply_ = network_.get(QNetworkRequest(QUrl(endpoints::maker() + u"/api/promo.php"_s)));
    connect(reply_, &QNetworkReply::finished, this, &PromoFetcher::finish);
    limit_.start();
}

void PromoFetcher::finish() {
    limit_.stop();
    QNetworkReply* const reply = reply_;
    // An empty reply_ tells the timer and the destructor that there is nothing left to abort.
    reply_.clear();
    reply->deleteLater();
    const bool is_answer = reply->error() == QNetworkReply::NoError &&
                           reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt() == 200;
    const Json promos = is_answer ? json::try_parse(reply->readAll()) : Json();
    if (promos.is_array())
        emit promo_loaded(promos);
    else
        emit promo_failed();
}
