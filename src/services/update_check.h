#pragma once

#include <QString>

#include <optional>
#include <stop_token>

/// A newer version of the program, as its maker's service describes it. All of it comes from outside.
struct Update {
    QString latest_version;
    QString changelog;
    QString download_url;  ///< null: there is none that could be opened safely
};

namespace update_check {

bool is_configured();  ///< the build names the service and has its key

/// Asks the maker's service for a newer version, and waits for the answer: work for a pool. Throws a TaskFailure that
/// says to the user why nobody knows.
std::optional<Update> find(const std::stop_token& stop = {});

}  // namespace update_check
