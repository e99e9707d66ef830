/*
 * Declares a background task that checks a DeepL key, and the signal that carries its verdict,
 * message and usage.
 */
#pragma once

#include "foundation/background_task.h"
#include "services/deepl_client.h"

#include <optional>

class DeepLApiValidationSignals : public QObject {
    Q_OBJECT

signals:
    // `usage_data` holds figures only if `is_valid` is true; a failure passes std::nullopt.
    void validation_finished(bool is_valid, const QString& message, const std::optional<UsageData>& usage_data);
};

/// Tries a DeepL key by asking for the account's usage.
class DeepLApiRunnable : public BackgroundTask {
public:
    explicit DeepLApiRunnable(const QString& api_key) : api_key_(api_key) {}

    const std::shared_ptr<DeepLApiValidationSignals> signal_holder = make_signals<DeepLApiValidationSignals>();

protected:
    Report execute() override;
    Report failure(const TaskError& error) override;

private:
    const QString api_key_;
};
