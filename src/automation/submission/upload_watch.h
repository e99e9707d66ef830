#pragma once

#include "automation/submission/request_watch.h"

#include <optional>
#include <stdexcept>

class UploadFailedError : public std::runtime_error {
public:
    explicit UploadFailedError(int status);  ///< `status` is the HTTP status, or 0 if there was no response
    /// Returns whether the marketplace refused the file. Otherwise, the connection or the server failed.
    bool is_refusal() const { return is_refusal_; }

    bool is_rate_limited() const { return is_rate_limited_; }  ///< whether too many files were uploaded in a short time

private:
    bool is_refusal_;
    bool is_rate_limited_;
};

/// Returns the HTTP status of the file upload among the requests; nullopt while it is pending, 0 if the connection was
/// lost. If the page sends the file in chunks, returns 200 once all seem to have arrived, or the status of a failed
/// one. Also returns 200 if there is no upload, since the page may have sent the file in an unrecorded request.
std::optional<int> upload_status(const QList<PageRequest>& requests, qint64 file_size);

/// Observer of a file upload. Create it before handing the file to the page.
class UploadWatch {
public:
    UploadWatch(RunContext& run, qint64 file_size) : run_(run), watch_(run), file_size_(file_size) {}

    bool has_failed() const;  ///< whether the marketplace returned an error or the connection was lost

    /// Waits until no upload is pending. Throws UploadFailedError if the upload fails, and webdriver::WaitTimeout after
    /// the upload timeout from the settings. Returns false if the page sends no file for some seconds: it has probably
    /// ignored or refused the file, or has sent it in a request that wasn't recorded.
    bool wait_for_arrival() const;

private:
    bool has_begun() const;
    std::optional<int> status() const { return upload_status(watch_.requests(), file_size_); }

    RunContext& run_;
    RequestWatch watch_;
    const qint64 file_size_;
};
