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
    for (const Json& request :
         run.browser().execute_idempotent_script(page_script(REQUEST_SCRIPTS, u"readRequests"_s))) {
        const Json& status = request.at("status");
        requests.append({.method = json::to_text(request.at("method")),
                         .address = json::to_text(request.at("url")),
                         .byte_count = request.at("byteCount").get<qint64>(),
                         .is_image = request.at("hasImage").get<bool>(),
                         .contains_title = request.at("hasTitle").get<bool>(),
                         .status = status.is_number() ? std::optional(status.get<int>()) : std::nullopt,
                         .was_redirected = request.at("isRedirected").get<bool>(),
                         .reports_error = request.at("hasError").get<bool>(),
                         .was_aborted = request.at("isAborted").get<bool>(),
                         .age = std::chrono::milliseconds(std::llround(request.at("age").get<double>()))});
    }
    return requests;
}

bool is_for_data(const PageRequest& request) {
    return request.method == u"GET" && request.status && !request.was_aborted &&
           endpoints::is_marketplace(request.address);
}

bool has_failed_to_load(const PageRequest& request) {
    return is_for_data(request) && (*request.status == 0 || *request.status >= 500);
}

bool has_loaded_data(const PageRequest& request) { return is_for_data(request) && !has_failed_to_load(request); }

}  // namespace

bool PageRequest::has_same_target(const PageRequest& other) const {
    return method == other.method && address.section(u'?', 0, 0) == other.address.section(u'?', 0, 0);
}

void RequestWatch::record_from_page_start(RunContext& run) {
    const QString host = QString::fromStdString(json::from_text(endpoints::base_host()).dump());
    const QString script = page_script(REQUEST_SCRIPTS, u"recordRequestsOfDesignPage"_s);
    run.browser().add_preload_script(u"(function () {%1})(%2);"_s.arg(script, host));
}

void RequestWatch::clear_earlier_pages(RunContext& run) {
    run.browser().execute_idempotent_script(u"sessionStorage.removeItem('sentRequests');"_s);
}

/// Starts recording the page's requests unless they are already being recorded. If recording starts only now, the
/// requests that the page has already sent are missing from the log.
RequestWatch::RequestWatch(RunContext& run)
    : run_(run),
      first_(run.browser().execute_idempotent_script(page_script(REQUEST_SCRIPTS, u"beginWatch"_s)).get<qsizetype>()) {}

RequestWatch::Requests RequestWatch::all_requests() const {
    const QList<PageRequest> all = read_requests(run_);
    return {.before = all.mid(0, first_), .since = all.mid(first_)};
}

QList<PageRequest> RequestWatch::requests_of_listing(RunContext& run) { return read_requests(run); }

bool RequestWatch::may_lack_data() const {
    const auto [before, since] = all_requests();
    const auto path = [](const PageRequest& request) { return request.address.section(u'?', 0, 0).toStdString(); };
    Json failed = Json::object();  // latest address for each path, since pings are sent again and again
    for (const PageRequest& request : before + since)
        if (has_failed_to_load(request)) failed[path(request)] = json::from_text(request.address);
    for (const PageRequest& request : before + since)
        if (has_loaded_data(request)) failed.erase(path(request));
    if (failed.empty()) return false;
    Json loaded = Json::array({json::from_text(run_.browser().current_url())});
    for (const PageRequest& request : before)
        if (has_loaded_data(request)) loaded.push_back(json::from_text(request.address));
    return run_.browser().execute_idempotent_script(page_script(REQUEST_SCRIPTS, u"haveResultsChanged"_s),
                                                    {failed, loaded}) == Json(true);
}

bool RequestWatch::may_lack_requests() const {
    const Json missed = run_.browser().execute_idempotent_script(page_script(REQUEST_SCRIPTS, u"readMissedUrls"_s));
    // Ignore requests to hosts outside the marketplace's domain, which are usually only analytics and error reports.
    return missed.is_null() || std::ranges::any_of(missed, [](const Json& address) {
               return endpoints::is_marketplace(json::to_text(address));
           });
}
