#include "automation/upload_watch.h"

#include "automation/run_context.h"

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

void UploadWatch::wait_for_arrival(const std::optional<webdriver::Locator>& sign) const {
    const auto has_arrived = [this, &sign] {
        if (has_failed()) throw std::runtime_error("The marketplace refused it.");
        return sign ? visible(run_.browser(), *sign).has_value() : answer().has_value();
    };
    run_.wait_for(u"The uploaded artwork"_s, has_arrived, run_.job.settings.upload_timeout_sec);
}
