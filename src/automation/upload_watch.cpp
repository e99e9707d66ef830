#include "automation/upload_watch.h"

#include "automation/run_context.h"

using namespace Qt::StringLiterals;

namespace {

/// Notes the answer to every request that sends a file. Null: none yet; 0: there was none.
constexpr auto NOTE_UPLOADS = R"(
    if (!window.sentFiles) {
        const isFile = body => body instanceof Blob || body instanceof FormData || body instanceof ArrayBuffer ||
                               ArrayBuffer.isView(body);
        const note = body => {
            const upload = { status: null };
            if (isFile(body)) window.sentFiles.push(upload);
            return upload;
        };
        const { fetch } = window;
        window.fetch = (resource, options) => {
            const upload = note(options?.body);
            const answer = fetch.call(window, resource, options);
            answer.then(({ status }) => (upload.status = status), () => (upload.status = 0));
            return answer;
        };
        const { send } = XMLHttpRequest.prototype;
        XMLHttpRequest.prototype.send = function (body) {
            const upload = note(body);
            this.addEventListener('loadend', () => (upload.status = this.status));
            return send.call(this, body);
        };
    }
    window.sentFiles = [];
)";

}  // namespace

UploadWatch::UploadWatch(RunContext& run) : run_(run) {
    run.browser().execute_script(QString::fromLatin1(NOTE_UPLOADS));
}

void UploadWatch::wait_for_arrival(const std::optional<webdriver::Locator>& sign) const {
    const auto has_arrived = [this, &sign] {
        const Json answers =
            run_.browser().execute_script(u"return (window.sentFiles ?? []).map(({ status }) => status);"_s);
        // A page may try again by itself, so the last answer counts.
        const Json last = answers.empty() ? Json(200) : answers.back();
        if (last.is_number() && (last == 0 || last >= 400)) throw std::runtime_error("The marketplace refused it.");
        return sign ? visible(run_.browser(), *sign).has_value() : !last.is_null();
    };
    run_.wait_for(u"The uploaded artwork"_s, has_arrived, run_.job.settings.upload_timeout_sec);
}
