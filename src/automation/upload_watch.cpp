#include "automation/upload_watch.h"

#include "automation/run_context.h"

#include <algorithm>
#include <chrono>

using namespace Qt::StringLiterals;

/// To the last file that the page sent. None while it is under way, and 200 when there is nothing to answer.
std::optional<int> UploadWatch::answer() const {
    std::optional<int> answer = 200;
    // A page may try again by itself.
    for (const PageRequest& request : watch_.requests())
        if (request.sends_file) answer = request.status;
    return answer;
}

bool UploadWatch::has_failed() const {
    const std::optional<int> answer = this->answer();
    return answer && (*answer == 0 || *answer >= 400);
}

bool UploadWatch::has_begun() const { return std::ranges::any_of(watch_.requests(), &PageRequest::sends_file); }

void UploadWatch::wait_for_arrival(const std::optional<webdriver::Locator>& sign) const {
    using Clock = std::chrono::steady_clock;
    // A busy page reads the file first.
    const Clock::time_point latest_begin = Clock::now() + std::chrono::seconds(3);
    const auto has_arrived = [this, &sign, latest_begin] {
        if (has_failed()) throw std::runtime_error("The marketplace refused it.");
        if (sign) return visible(run_.browser(), *sign).has_value();
        return answer() && (has_begun() || Clock::now() > latest_begin);
    };
    run_.wait_for(u"The uploaded artwork"_s, has_arrived, run_.job.settings.upload_timeout_sec);
}
