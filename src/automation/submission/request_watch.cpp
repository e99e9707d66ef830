#include "automation/submission/request_watch.h"

#include "automation/run/page_script.h"
#include "automation/run/run_context.h"
#include "foundation/endpoints.h"

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace {

const QString REQUEST_SCRIPTS = u"submission/request_watch.js"_s;

QList<PageRequest> read_requests(RunContext& run) {
    QList<PageRequest> requests;
    for (const Json& request : run.browser().read_with_script(page_script(REQUEST_SCRIPTS, u"readRequests"_s))) {
        const Json& status = request.at("status");
        requests.append({.method = json::to_text(request.at("method")),
                         .address = json::to_text(request.at("url")),
                         .byte_count = request.at("byteCount").get<qint64>(),
                         .is_picture = request.at("hasImage").get<bool>(),
                         .carries_title = request.at("hasTitle").get<bool>(),
                         .status = status.is_number() ? std::optional(status.get<int>()) : std::nullopt,
                         .is_led_away = request.at("isRedirected").get<bool>(),
                         .names_error = request.at("hasError").get<bool>(),
                         .is_withdrawn = request.at("isAborted").get<bool>(),
                         .age = std::chrono::milliseconds(std::llround(request.at("age").get<double>()))});
    }
    return requests;
}

}  // namespace

bool PageRequest::repeats(const PageRequest& other) const {
    return method == other.method && address.section(u'?', 0, 0) == other.address.section(u'?', 0, 0);
}

void RequestWatch::see_all_from_the_start(RunContext& run) {
    const QString host = QString::fromStdString(json::from_text(endpoints::base_host()).dump());
    const QString script = page_script(REQUEST_SCRIPTS, u"recordRequestsOfDesignPage"_s);
    run.browser().add_early_script(u"(function () {%1})(%2);"_s.arg(script, host));
}

void RequestWatch::forget_left_pages(RunContext& run) {
    run.browser().read_with_script(u"sessionStorage.removeItem('sentRequests');"_s);
}

/// A page that came by another way has sent some already, which nobody saw.
RequestWatch::RequestWatch(RunContext& run)
    : run_(run),
      first_(run.browser().read_with_script(page_script(REQUEST_SCRIPTS, u"beginWatch"_s)).get<qsizetype>()) {}

RequestWatch::Requests RequestWatch::all_requests() const {
    const QList<PageRequest> all = read_requests(run_);
    return {.before = all.mid(0, first_), .since = all.mid(first_)};
}

QList<PageRequest> RequestWatch::all_of_page(RunContext& run) { return read_requests(run); }

bool RequestWatch::has_missed_any() const {
    const Json missed = run_.browser().read_with_script(page_script(REQUEST_SCRIPTS, u"readMissedUrls"_s));
    // What other hosts get are measurements and reports of errors.
    return missed.is_null() || std::ranges::any_of(missed, [](const Json& address) {
               return endpoints::is_marketplace(json::to_text(address));
           });
}
