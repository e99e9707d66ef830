#pragma once

#include "services/service_connection.h"
#include "services/service_error.h"

#include <QStringList>

/// The characters that a DeepL account has translated in its current period, and how many it may.
struct UsageData {
    qint64 character_count = 0;
    qint64 character_limit = 0;

    enum class Level { Low, High, NearlyAll };

    double percentage() const;  ///< 0 without a limit; above 100 when more was used than allowed
    int bar_value() const;      ///< the whole percents that a bar from 0 to 100 can show
    Level level() const;

    bool operator==(const UsageData&) const = default;
};

/// The DeepL translation service, asked with one key. All failures are ServiceErrors.
class DeepLClient {
public:
    explicit DeepLClient(const QString& api_key) : connection_(api_key) {}

    UsageData usage();

    /// One translation for each text, in their order. Languages are the service's codes.
    QStringList translate(const QStringList& texts, const QString& source, const QString& target);

private:
    http::Response send(http::Request request, const QString& path);

    ServiceConnection connection_;
};
