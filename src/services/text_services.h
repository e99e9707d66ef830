#pragma once

#include "services/service_notice.h"
#include "services/translation.h"
#include "store/list/card.h"

class CardHistory;
class DeepLUsage;
class ServiceKeys;

/// Generation and translation of listing texts with web services. Writes the texts to the card as one undo step.
/// Reports the outcome on the card or by notice_ready(). Cards may be deleted during a request. GUI thread only.
class TextServices : public QObject {
    Q_OBJECT

public:
    TextServices(const QSettings& settings, const ServiceKeys& keys, DeepLUsage& deepl_usage, CardHistory& history)
        : settings_(settings), keys_(keys), deepl_usage_(deepl_usage), history_(history) {}

    /// Starts a request. The card must not have another one running. `source` is the index of the language to translate
    /// from.
    void request_texts(Card& card, Card::TextRequest request, int source);

signals:
    void notice_ready(const ServiceNotice& notice);

private:
    /// Shows `message` on the card and reserves an undo step for the texts that the service will return. Returns the
    /// number of that step.
    int begin_request(Card& card, Card::TextRequest request, const QString& message);
    void finish_request(Card& card, int step, const Translations& texts, const QStringList& missing = {},
                        const QString& reason = {});
    void show_notice(ServiceNotice notice);
    void generate(Card& card);
    void write_texts(Card& card, const QString& key, const QString& image, int step);
    void translate_with_gemini(Card& card, int source);
    void translate_with_deepl(Card& card, int source);

    const QSettings& settings_;
    const ServiceKeys& keys_;
    DeepLUsage& deepl_usage_;
    CardHistory& history_;
};
