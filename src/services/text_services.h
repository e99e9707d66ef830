#pragma once

#include "services/service_notice.h"
#include "services/translation.h"
#include "store/list/card.h"

class CardHistory;
class DeepLUsage;
class ServiceKeys;

/// Has web services write and translate the texts of cards. The texts go into the card, as a step of its history, and
/// so does what became of the request. A card may go at any time. GUI thread only.
class TextServices : public QObject {
    Q_OBJECT

public:
    TextServices(const QSettings& settings, const ServiceKeys& keys, DeepLUsage& deepl_usage, CardHistory& history)
        : settings_(settings), keys_(keys), deepl_usage_(deepl_usage), history_(history) {}

    /// One request for each card at a time. Translations start from the texts in the language `source`.
    void ask(Card& card, Card::TextRequest request, int source);

signals:
    void noticed(const ServiceNotice& notice);

private:
    int begin(Card& card, Card::TextRequest request, const QString& message);  ///< the step of its texts
    void end_request(Card& card, int step, const Translations& texts, const QStringList& missing = {},
                     const QString& reason = {});
    void refuse(ServiceNotice notice);
    void generate(Card& card);
    void write_texts(Card& card, const QString& key, const QString& image, int step);
    void translate_with_gemini(Card& card, int source);
    void translate_with_deepl(Card& card, int source);

    const QSettings& settings_;
    const ServiceKeys& keys_;
    DeepLUsage& deepl_usage_;
    CardHistory& history_;
};
