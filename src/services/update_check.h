#pragma once

#include <QString>

#include <optional>
#include <stop_token>

/// Newer version of the program, as described by the developer's update server. The texts are untrusted.
struct Update {
    QString latest_version;
    QString changelog;
    QString download_url;  ///< null if the server sent no valid HTTPS URL
};

namespace update_check {

bool is_configured();  ///< true if the update server's URL and key are set

/// Asks the update server for a newer version, and returns std::nullopt if there is none. Blocks until the response
/// arrives, so call it on a background thread. Throws a TaskFailure with a message for the user on failure.
std::optional<Update> find(const std::stop_token& stop = {});

}  // namespace update_check
