#pragma once

#include "automation/request_watch.h"
#include "webdriver/locator.h"

#include <optional>

/// Sees what becomes of a file that is handed to the page. Make it before the file is.
class UploadWatch {
public:
    explicit UploadWatch(RunContext& run) : run_(run), watch_(run) {}

    /// Of the last file that the page sent. None while it is under way, and 200 when there is nothing to answer.
    std::optional<int> answer() const;

    /// Returns when the file has arrived: when `sign` is shown, or where nobody knows a sign, when no upload is under
    /// way any more. Throws when the marketplace refused it, and after the time that the user gives an upload.
    void wait_for_arrival(const std::optional<webdriver::Locator>& sign) const;

private:
    RunContext& run_;
    RequestWatch watch_;
};
