#pragma once

#include "foundation/background_task.h"
#include "foundation/ordered_map.h"

/// Texts by field name, by language code.
using Translations = OrderedMap<OrderedMap<QString>>;

class DeepLSignals : public QObject {
    Q_OBJECT

signals:
    void finished(const Translations& translations);
    void error(const QString& message);
};

/// Has DeepL translate the texts of one listing, one request for each target language: all of them or none.
class DeepLTranslatorRunnable : public BackgroundTask {
public:
    DeepLTranslatorRunnable(const QString& api_key, const QString& source_lang_code,
                            const OrderedMap<QString>& texts_to_translate, const OrderedMap<QString>& target_langs,
                            std::shared_ptr<DeepLSignals> signal_holder);

protected:
    Report execute() override;
    Report failure(const TaskError& error) override;

private:
    const QString api_key_;
    const QString source_lang_code_;
    const OrderedMap<QString> texts_;
    const OrderedMap<QString> target_langs_;
    const std::shared_ptr<DeepLSignals> signal_holder_;
};
