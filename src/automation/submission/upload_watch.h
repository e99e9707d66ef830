#pragma once

#include "automation/submission/request_watch.h"
#include "webdriver/locator.h"

#include <optional>
#include <stdexcept>

/// A file has not got to the marketplace.
class UploadFailedError : public std::runtime_error {
public:
    explicit UploadFailedError(int status);
    bool is_refusal() const { return is_refusal_; }      ///< else the connection or the marketplace had trouble
    bool is_too_early() const { return is_too_early_; }  ///< it takes only so many files in some time

private:
    bool is_refusal_;
    bool is_too_early_;
};

/// Returns the marketplace's answer to a file of this size, which a page sends in one or more of the requests: none
/// while it is under way, 200 if there was nothing to answer.
std::optional<int> upload_answer(const QList<PageRequest>& requests, qint64 file_size);

/// Sees what becomes of a file that is handed to the page. Make it before the file is.
class UploadWatch {
public:
    UploadWatch(RunContext& run, qint64 file_size) : run_(run), watch_(run), file_size_(file_size) {}

    bool has_failed() const;  ///< the marketplace refused the file, or the connection broke

    /// Waits until the file has arrived: until `sign` is shown or, without a sign, until no upload is under way any
    /// more. Returns false if the page has sent nothing for some seconds, since it may have ignored the file; on the
    /// `last_try`, it waits on. Throws UploadFailedError, and webdriver::WaitTimeout after the user's upload timeout.
    bool wait_for_arrival(const std::optional<webdriver::Locator>& sign, bool last_try) const;

private:
    bool has_begun() const;
    std::optional<int> answer() const { return upload_answer(watch_.requests(), file_size_); }

    RunContext& run_;
    RequestWatch watch_;
    const qint64 file_size_;
};
