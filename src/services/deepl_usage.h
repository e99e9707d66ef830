#pragma once

#include "services/deepl_client.h"
#include "services/service_keys.h"

#include <QObject>
#include <QTime>

#include <optional>

/// Usage of the DeepL account that the stored key belongs to. Widgets can share this object to show the same figures.
/// It sends only one request at a time.
class DeepLUsage : public QObject {
    Q_OBJECT

public:
    explicit DeepLUsage(const ServiceKeys& keys, QObject* parent = nullptr) : QObject(parent), keys_(keys) {}

    /// Requests the usage if a key is stored. If a request is already running, sends another one afterwards, because
    /// the result of the first may already be outdated.
    void refresh();

    /// Sets the figures without a request, for example after a check of the stored key has returned them.
    void set_usage(const UsageData& figures);

    bool is_refreshing() const { return is_requesting_ && !key_.isEmpty(); }
    const std::optional<UsageData>& figures() const { return figures_; }
    QTime time_of_figures() const { return time_of_figures_; }
    const QString& problem() const { return problem_; }  ///< why the last refresh failed; empty after a success

signals:
    void changed();

private:
    void send_request();
    void reset_if_key_changed();

    const ServiceKeys& keys_;
    QString key_;  ///< DeepL API key to which `figures_` and `problem_` belong
    bool is_requesting_ = false;
    bool refresh_pending_ = false;
    std::optional<UsageData> figures_;
    QTime time_of_figures_;
    QString problem_;
};
