#include "automation/upload_watch.h"

#include "automation/run_context.h"

using namespace Qt::StringLiterals;

void UploadWatch::wait_for_arrival(const std::optional<webdriver::Locator>& sign) const {
    const auto has_arrived = [this, &sign] {
        std::optional<int> answer = 200;  // where nothing was sent, nothing is under way
        // A page may try again by itself, so the last answer counts.
        for (const PageRequest& request : watch_.requests())
            if (request.sends_file) answer = request.status;
        if (answer && (*answer == 0 || *answer >= 400)) throw std::runtime_error("The marketplace refused it.");
        return sign ? visible(run_.browser(), *sign).has_value() : answer.has_value();
    };
    run_.wait_for(u"The uploaded artwork"_s, has_arrived, run_.job.settings.upload_timeout_sec);
}
