#include "automation/submission/upload_watch.h"

#include "automation/run/run_context.h"

#include <algorithm>
#include <chrono>
#include <functional>

using namespace Qt::StringLiterals;

namespace {

constexpr int TOO_MANY = 429;

// Of a file that the page sends in pieces.
constexpr std::chrono::seconds LONGEST_PAUSE{10};    ///< from one to the next
constexpr std::chrono::seconds TIME_TO_JOIN{3};      ///< until the page asks for that, once all are there
constexpr std::chrono::seconds LONGEST_JOINING{60};  ///< some pages send requests that are never answered

bool is_failure(std::optional<int> answer) { return answer && (*answer == 0 || *answer >= 400); }

/// While others may follow, the file is on its way, and so it is until the marketplace has joined them.
std::optional<int> answer_to_pieces(const QList<PageRequest>& requests, qint64 file_size) {
    qint64 arrived = 0;
    int failure = 200;
    std::chrono::milliseconds pause = std::chrono::milliseconds::max();
    for (const PageRequest& request : requests) {
        if (!request.status && request.method != u"GET" && request.age < LONGEST_JOINING) return std::nullopt;
        if (!request.status || request.byte_count == 0) continue;  // the last piece may be a small one
        pause = std::min(pause, request.age);
        if (is_failure(request.status))
            failure = *request.status;
        else
            arrived += request.byte_count;
    }
    const qint64 missing = file_size - arrived;
    const auto may_be_piece = [missing](const PageRequest& request) {
        return !request.status && (request.sends_file() || request.byte_count >= missing);
    };
    const bool is_complete = missing <= 0;
    if (!is_complete && std::ranges::any_of(requests, may_be_piece)) return std::nullopt;
    if (pause < (is_complete ? TIME_TO_JOIN : LONGEST_PAUSE)) return std::nullopt;
    return is_complete ? 200 : failure;
}

const char* reason_of(int status) {
    if (status == 0) return "The connection to the marketplace broke.";
    if (status == TOO_MANY) return "The marketplace takes no more files for now.";
    return status >= 500 ? "The marketplace answered with a server error." : "The marketplace refused it.";
}

}  // namespace

UploadFailedError::UploadFailedError(int status)
    : std::runtime_error(reason_of(status)),
      is_refusal_(status >= 400 && status < 500),
      is_too_early_(status == TOO_MANY) {}

std::optional<int> upload_answer(const QList<PageRequest>& requests, qint64 file_size) {
    // A page may try again by itself.
    const auto last = std::find_if(requests.crbegin(), requests.crend(), std::mem_fn(&PageRequest::sends_file));
    if (last == requests.crend()) return 200;
    const bool is_whole = last->is_picture || last->byte_count >= file_size;
    return is_whole ? last->status : answer_to_pieces(requests, file_size);
}

bool UploadWatch::has_failed() const { return is_failure(answer()); }

bool UploadWatch::has_begun() const { return std::ranges::any_of(watch_.requests(), &PageRequest::sends_file); }

bool UploadWatch::wait_for_arrival(const std::optional<webdriver::Locator>& sign, bool last_try) const {
    using Clock = std::chrono::steady_clock;
    // A busy page reads the file first. One that never sends it in sight costs these seconds, a blank product costs
    // more.
    const Clock::time_point latest_begin = Clock::now() + std::chrono::seconds(10);
    bool is_unheard = false;
    const auto is_over = [&] {
        // In this order: what the page does between two looks must not count as an answer.
        const bool has_begun = this->has_begun();
        const bool may_still_begin = !has_begun && Clock::now() < latest_begin;
        const std::optional<int> answer = this->answer();
        if (is_failure(answer)) throw UploadFailedError(*answer);
        if (sign && visible(run_.browser(), *sign)) return true;
        is_unheard = !has_begun && !may_still_begin && !last_try;
        return is_unheard || (!sign && !may_still_begin && answer.has_value());
    };
    const int timeout = run_.job.settings.upload_timeout_sec;
    try {
        run_.wait_for(u"The uploaded artwork"_s, is_over, timeout);
    } catch (const webdriver::WaitTimeout&) {
        throw webdriver::WaitTimeout(
            u"The upload took longer than %1 seconds. If your connection is slow, increase \"Upload Timeout\" on the "
            "Settings page."_s.arg(timeout));
    }
    return !is_unheard;
}
