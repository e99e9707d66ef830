#pragma once

#include "automation/request_watch.h"
#include "webdriver/locator.h"

#include <optional>
#include <stdexcept>

/// A file has not got to the marketplace.
class UploadFailedError : public std::runtime_error {
public:
    explicit UploadFailedError(int status);
    bool is_refusal() const { return is_refusal_; }  ///< else the connection or the marketplace had trouble

private:
    bool is_refusal_;
};

/// Sees what becomes of a file that is handed to the page. Make it before the file is.
class UploadWatch {
public:
    explicit UploadWatch(RunContext& run) : run_(run), watch_(run) {}

    bool has_failed() const;  ///< the marketplace refused the file, or the connection broke

    /// Returns when the file has arrived: when `sign` is shown, or where nobody knows a sign, when no upload is under
    /// way any more. Throws UploadFailedError, and after the time that the user gives an upload.
    void wait_for_arrival(const std::optional<webdriver::Locator>& sign) const;

private:
    bool has_begun() const;
    std::optional<int> answer() const;

    RunContext& run_;
    RequestWatch watch_;
};
