#pragma once

#include "services/service_connection.h"
#include "services/service_error.h"

#include <QStringList>

/// Number of characters that a DeepL account has translated in the current billing period, and its limit.
struct UsageData {
    qint64 character_count = 0;
    qint64 character_limit = 0;

    enum class Level { Low, High, NearlyAll };

    double percentage() const;  ///< used percentage of the character limit; can exceed 100; 0 if there is no limit
    int bar_value() const;      ///< percentage for a progress bar, from 0 to 100
    Level level() const;

    bool operator==(const UsageData&) const = default;
};

/// Client that sends requests to the DeepL translation service, all with the same API key. Throws a ServiceError on
/// failure.
class DeepLClient {
public:
    explicit DeepLClient(const QString& api_key) : connection_(api_key) {}

    UsageData usage();

    /// Returns one translation for each text, in the same order. `source` and `target` are DeepL's language codes.
    QStringList translate(const QStringList& texts, const QString& source, const QString& target);

private:
    http::Response send(http::Request request, const QString& path);

    ServiceConnection connection_;
};
