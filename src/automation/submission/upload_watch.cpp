#include "automation/submission/upload_watch.h"

#include "automation/run/run_context.h"

#include <algorithm>
#include <chrono>
#include <functional>

using namespace Qt::StringLiterals;

namespace {

constexpr int TOO_MANY_REQUESTS = 429;

// Time limits for a file that the page sends in chunks.
constexpr std::chrono::seconds MAX_CHUNK_PAUSE{10};  ///< pause after which no further chunk of a file is expected
/// Maximum time between the response to a file's last chunk and the request by which the page asks the marketplace to
/// join the chunks.
constexpr std::chrono::seconds ASSEMBLY_REQUEST_DELAY{3};
/// Maximum time to wait for a response while the marketplace joins the chunks of an uploaded file. The wait must end at
/// some point, because some pages also send requests that are never answered.
constexpr std::chrono::seconds ASSEMBLY_TIMEOUT{60};

bool is_failure(std::optional<int> status) { return status && (*status == 0 || *status >= 400); }

/// Returns the HTTP status of a file upload that consists of several chunks; nullopt while further chunks may follow or
/// the marketplace may still be assembling them.
std::optional<int> chunked_upload_status(const QList<PageRequest>& requests, qint64 file_size) {
    qint64 arrived = 0;
    std::optional<int> failure;
    std::chrono::milliseconds pause = std::chrono::milliseconds::max();
    for (const PageRequest& request : requests) {
        if (!request.status && request.method != u"GET" && request.age < ASSEMBLY_TIMEOUT) return std::nullopt;
        // Count only answered chunks. Don't use contains_file() here, which would miss a small last chunk.
        if (!request.status || request.byte_count == 0) continue;
        pause = std::min(pause, request.age);
        if (is_failure(request.status))
            failure = request.status;
        else
            arrived += request.byte_count;
    }
    const qint64 missing = file_size - arrived;
    const auto may_be_chunk = [missing](const PageRequest& request) {
        return !request.status && (request.contains_file() || request.byte_count >= missing);
    };
    const bool is_complete = missing <= 0;
    if (!is_complete && std::ranges::any_of(requests, may_be_chunk)) return std::nullopt;
    if (pause < (is_complete ? ASSEMBLY_REQUEST_DELAY : MAX_CHUNK_PAUSE)) return std::nullopt;
    // If bytes are missing but no chunk has failed, the upload counts as successful: the page may have compressed the
    // file.
    return is_complete ? 200 : failure.value_or(200);
}

const char* reason_of(int status) {
    if (status == 0) return "The connection to the marketplace was lost.";
    if (status == TOO_MANY_REQUESTS) return "The marketplace isn't accepting any more files right now.";
    return status >= 500 ? "The marketplace returned a server error." : "The marketplace rejected it.";
}

}  // namespace

UploadFailedError::UploadFailedError(int status)
    : std::runtime_error(reason_of(status)),
      is_refusal_(status >= 400 && status < 500),
      is_rate_limited_(status == TOO_MANY_REQUESTS) {}

std::optional<int> upload_status(const QList<PageRequest>& requests, qint64 file_size) {
    // The page may have retried the upload by itself, so start with the last request that contains a file.
    const auto last = std::find_if(requests.crbegin(), requests.crend(), std::mem_fn(&PageRequest::contains_file));
    if (last == requests.crend()) return 200;
    const bool is_whole = last->is_image || last->byte_count >= file_size;
    if (!is_whole) return chunked_upload_status(requests, file_size);
    const auto has_delivered_file = [file_size, last](const PageRequest& request) {
        return request.byte_count >= file_size && request.byte_count != last->byte_count && request.status &&
               !is_failure(request.status);
    };
    // If the marketplace has already accepted the whole file, a failed request of another size contained something
    // else, such as another product's artwork or a report.
    const bool has_arrived = is_failure(last->status) && std::ranges::any_of(requests, has_delivered_file);
    return has_arrived ? 200 : last->status;
}

bool UploadWatch::has_failed() const { return is_failure(status()); }

bool UploadWatch::has_begun() const { return std::ranges::any_of(watch_.requests(), &PageRequest::contains_file); }

bool UploadWatch::wait_for_arrival() const {
    // Give a busy page time to read the file before it starts the upload. If the run gave up too soon, the product
    // could end up without artwork.
    const auto begin_deadline = run_.now() + std::chrono::seconds(10);
    bool has_begun = false;
    const auto is_finished = [&] {
        // Call has_begun() before status(), which returns 200 until the page sends a file. In the reverse order, an
        // upload that begins between the two calls would count as finished.
        has_begun = this->has_begun();
        const std::optional<int> status = this->status();
        if (is_failure(status)) throw UploadFailedError(*status);
        return status && (has_begun || run_.now() >= begin_deadline);
    };
    const int timeout = run_.job.settings.upload_timeout_sec;
    try {
        run_.wait_for(u"The uploaded artwork"_s, is_finished, timeout);
    } catch (const webdriver::WaitTimeout&) {
        throw webdriver::WaitTimeout(
            u"The upload took longer than %1 seconds. If your connection is slow, increase \"Upload Timeout\" under "
            "Settings > Advanced Settings."_s.arg(timeout));
    }
    return has_begun;
}
