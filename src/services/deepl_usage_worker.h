/*
 * Declares a background task that fetches a DeepL account's usage, and the signal that delivers
 * it.
 */
#pragma once

#include "foundation/background_task.h"
#include "services/deepl_client.h"

#include <optional>

class DeepLUsageSignals : public QObject {
    Q_OBJECT

signals:
    // `message` is filled in both cases: a confirmation after a success, an explanation after a
    // failure, where `usage_data` is std::nullopt.
    void finished(bool is_valid, const std::optional<UsageData>& usage_data, const QString& message);
};

/// Asks for the usage of the stored DeepL key's account.
class DeepLUsageWorker : public BackgroundTask {
public:
    explicit DeepLUsageWorker(const QString& api_key) : api_key_(api_key) {}

    const std::shared_ptr<DeepLUsageSignals> signal_holder = make_signals<DeepLUsageSignals>();

protected:
    Report execute() override;
    Report failure(const TaskError& error) override;

private:
    const QString api_key_;
};
