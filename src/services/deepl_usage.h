#pragma once

#include "services/deepl_client.h"
#include "services/service_keys.h"

#include <QObject>
#include <QTime>

#include <optional>

/// How much the account of the stored DeepL key has used. All that show it share this one, so that they show the same
/// and the service is asked one question at a time.
class DeepLUsage : public QObject {
    Q_OBJECT

public:
    explicit DeepLUsage(const ServiceKeys& keys, QObject* parent = nullptr) : QObject(parent), keys_(keys) {}

    /// Asks the service, if a key is stored. Called while it is being asked, it asks once more after that: the account
    /// may have been used since.
    void refresh();

    /// Figures that have come with the check of the key that is stored now.
    void take(const UsageData& figures);

    bool is_refreshing() const { return is_asking_ && !key_.isEmpty(); }
    const std::optional<UsageData>& figures() const { return figures_; }  ///< the latest that came
    QTime time_of_figures() const { return time_of_figures_; }
    const QString& problem() const { return problem_; }  ///< why the last refresh failed; empty when it did not

signals:
    void changed();

private:
    void ask();
    void turn_to_stored_key();

    const ServiceKeys& keys_;
    QString key_;  ///< the one that all this is about
    bool is_asking_ = false;
    bool is_wanted_again_ = false;
    std::optional<UsageData> figures_;
    QTime time_of_figures_;
    QString problem_;
};
