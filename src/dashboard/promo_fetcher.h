#pragma once

#include "foundation/json.h"

#include <QObject>
#include <QPointer>
#include <QTimer>

class QNetworkAccessManager;
class QNetworkReply;

/// Asks the maker's service for the promotions of the day. Ends with one signal, unless it is destroyed before.
class PromoFetcher : public QObject {
    Q_OBJECT

public:
    PromoFetcher(QNetworkAccessManager& network, QObject* parent);
    ~PromoFetcher() override;

    void start();

signals:
    void promo_loaded(const Json& promos);  ///< an array; what its elements are has not been looked at
    void promo_failed();

private:
    void finish();

    QNetworkAccessManager& network_;
    QPointer<QNetworkReply> reply_;  ///< goes with the network, which may go first
    QTimer limit_;
};
