#include "automation/submission/request_watch.h"

#include "automation/run/run_context.h"
#include "worker_fixture.h"

#include <algorithm>

using namespace Qt::StringLiterals;

/// Fixture with an open design page, from which the tests send requests.
class RequestWatchTest : public WorkerTest {
protected:
    RequestWatchTest() {
        switches_.needs_sign_in = false;
        site_.set(switches_);
        // Every run in the same browser makes this call, so repeating it must not record requests twice.
        for (int run = 0; run < 2; ++run) RequestWatch::record_from_page_start(run_);
        open(u"/designs/new"_s);
    }

    void open(const QString& path) { run_.browser().open(site_.address(path)); }

    Json run_in_page(const char* script) {
        return run_.browser().execute_script(QString::fromUtf8(R"(
            const title = 'Cat "Luna" & Größe';
            const form = document.querySelector('#own') ?? document.createElement('p');
            form.id = 'own';
            form.innerHTML = '<input formcontrolname="title">';
            form.firstChild.value = title;
            document.documentElement.append(form);
            const listing = JSON.stringify({ texts: { en: { title } } });
            const picture = new Blob([new Uint8Array(200_000)], { type: 'image/png' });
            const inForm = part => {
                const data = new FormData();
                data.append('part', part);
                return data;
            };
            const post = (body, address = '/api/analytics/accepted') => new Request(address, { method: 'POST', body });
        )") + QString::fromUtf8(script));
    }

    /// Returns all requests except GET requests, which the page sends by itself.
    static QList<PageRequest> without_get_requests(QList<PageRequest> requests) {
        requests.removeIf([](const PageRequest& request) { return request.method == u"GET"; });
        return requests;
    }

    static bool has_responses(const QList<PageRequest>& requests, qsizetype count) {
        return requests.size() == count &&
               std::ranges::all_of(requests, [](const auto& request) { return request.status.has_value(); });
    }

    RunControl control_;
    RunContext run_{job_, browser(), control_, {}};
};

TEST_F(RequestWatchTest, ReadsRequestsHoweverTheyAreSent) {
    const struct {
        const char* script;
        bool contains_title = true;
        bool contains_file = false;
    } cases[] = {
        {"fetch('/api/analytics/accepted', { method: 'POST', body: listing })"},
        {"fetch('/api/analytics/accepted', { method: 'POST', body: new Blob([listing]) })"},
        {"fetch('/api/analytics/accepted', { method: 'POST', body: inForm(new Blob([listing])) })"},
        {"fetch(post(listing)); form.remove()"},
        {"fetch(post(listing + ' '.repeat(2_000_000)))"},
        {"fetch(post(new URLSearchParams({ title })))"},
        {"fetch(post(inForm(title)))"},
        {"fetch(post('{}'), { body: listing })"},
        {"fetch(post('{}'))", false},
        {"fetch(post(' '.repeat(200_000)))", false},
        {"fetch(post(picture))", false, true},
        {"fetch(post(inForm(picture)))", false, true},
        {"fetch(post(JSON.stringify({ name: 'cat.png', file: btoa('artwork'.repeat(20_000)) })))", false, true},
        {"fetch(post(JSON.stringify({ name: 'cat.png', file: Array(150_000).fill(137) })))", false, true},
        {"fetch('/api/analytics/accepted', { method: 'POST', body: Array(150_000).fill(137) })", false, true},
        {"fetch(post(JSON.stringify(Array(20_000).fill({ event: 'click' }))))", false},
        {"const request = new XMLHttpRequest();"
         "request.open('POST', '/api/analytics/accepted');"
         "request.send(new Blob([listing]))"},
        {"const request = new XMLHttpRequest();"
         "request.addEventListener('load', () => request.abort());"
         "request.open('POST', '/api/analytics/accepted');"
         "request.send(listing)"},
    };
    for (const auto& [script, contains_title, contains_file] : cases) {
        SCOPED_TRACE(script);
        const RequestWatch watch(run_);
        run_in_page(script);
        ASSERT_TRUE(wait_for([&] { return has_responses(without_get_requests(watch.requests()), 1); }));
        const PageRequest request = without_get_requests(watch.requests()).first();
        EXPECT_EQ(request.address, site_.address(u"/api/analytics/accepted"_s));
        EXPECT_NE(request.status, 0) << "the page has aborted the request only after the response";
        EXPECT_EQ(request.contains_title, contains_title);
        EXPECT_EQ(request.contains_file(), contains_file);
        EXPECT_FALSE(watch.may_lack_requests());
    }
}

TEST_F(RequestWatchTest, FindsErrorsInResponseBodies) {
    const struct {
        const char* response;
        bool reports_error;
    } cases[] = {
        {R"({"id": 1, "error": null, "errors": [], "success": true, "status": 200})", false},
        {R"([{"status": "error"}])", false},
        {"null", false},
        {R"({"error": "The title is taken."})", true},
        {R"({"data": null, "errors": [{"message": "The title is taken."}]})", true},
        {R"({"success": false, "message": "The title is taken."})", true},
        {R"({"status": "fail"})", true},
    };
    for (const auto& [response, reports_error] : cases) {
        SCOPED_TRACE(response);
        const RequestWatch watch(run_);
        run_in_page(QByteArray("fetch(post('{}', `data:application/json,").append(response).append("`))").constData());
        ASSERT_TRUE(wait_for([&] { return has_responses(without_get_requests(watch.requests()), 1); }));
        EXPECT_EQ(without_get_requests(watch.requests()).first().reports_error, reports_error);
    }
}

TEST_F(RequestWatchTest, RecognizesRequestsThatPageAborts) {
    const RequestWatch watch(run_);
    run_in_page(R"(
        const leaving = new AbortController();
        fetch(post('{}'), { signal: leaving.signal }).catch(() => {});
        leaving.abort();
        const request = new XMLHttpRequest();
        request.open('POST', '/api/analytics/accepted');
        request.send('{}');
        request.abort();
        fetch(post('{}', 'https://nowhere.invalid/')).catch(() => {});
    )");
    ASSERT_TRUE(wait_for([&] { return has_responses(without_get_requests(watch.requests()), 3); }));
    for (const PageRequest& request : without_get_requests(watch.requests())) {
        EXPECT_EQ(request.status, 0);
        EXPECT_EQ(request.was_aborted, !request.address.contains(u"nowhere"));
    }
}

TEST_F(RequestWatchTest, RepeatsFailedPingsOnlyOnceForEachCheck) {
    constexpr int PINGS = 4;
    constexpr int CHECKS = 3;
    const RequestWatch watch(run_);
    const auto pings = [&watch] {
        QList<PageRequest> requests = watch.requests();
        requests.removeIf([](const PageRequest& request) { return !request.address.contains(u"/ping"); });
        return requests;
    };
    run_in_page("for (let i = 0; i < 4; ++i) fetch(`https://closed.${location.host}/ping?${i}`).catch(() => {})");
    ASSERT_TRUE(wait_for([&] { return has_responses(pings(), PINGS); }));
    for (int check = 0; check < CHECKS; ++check) EXPECT_FALSE(watch.may_lack_data());
    EXPECT_EQ(pings().size(), PINGS + CHECKS);
}

TEST_F(RequestWatchTest, CountsHiddenResponseAsFailureOnlyForListing) {
    for (const auto& [body, status] : {std::pair("picture", 200), std::pair("listing", 0)}) {
        const RequestWatch watch(run_);
        run_in_page(QByteArray("fetch(`https://api.${location.host}/api/analytics/accepted`, "
                               "{ method: 'POST', mode: 'no-cors', body: ")
                        .append(body)
                        .append(" })")
                        .constData());
        ASSERT_TRUE(wait_for([&] { return has_responses(without_get_requests(watch.requests()), 1); }));
        EXPECT_EQ(without_get_requests(watch.requests()).first().status, status) << body;
    }
}

TEST_F(RequestWatchTest, ReportsOnlyBeaconsWithListingAsMissed) {
    const RequestWatch watch(run_);
    run_in_page("navigator.sendBeacon('/api/analytics/accepted', new Blob(['{}']))");
    const auto is_listed = [this] {
        return run_in_page(
                   "return performance.getEntriesByType('resource').some(entry => entry.initiatorType === 'beacon')") ==
               Json(true);
    };
    ASSERT_TRUE(wait_for(is_listed));
    EXPECT_FALSE(watch.may_lack_requests());
    run_in_page("navigator.sendBeacon('/api/analytics/accepted', new Blob([listing]))");
    EXPECT_TRUE(wait_for([&] { return watch.may_lack_requests(); }));
}

TEST_F(RequestWatchTest, KeepsRequestsWhenPageChanges) {
    const RequestWatch watch(run_);
    run_in_page(R"(
        fetch('/api/analytics/accepted', { method: 'POST', body: listing }).then(() => location.assign('/designs/new?next'));
    )");
    const auto is_next = [this] { return run_.browser().current_url().endsWith(u"?next"); };
    ASSERT_TRUE(wait_for(is_next));
    run_in_page("fetch(post('{}', '/api/analytics/Refused'))");
    ASSERT_TRUE(wait_for([&] { return has_responses(without_get_requests(watch.requests()), 2); }));
    EXPECT_TRUE(without_get_requests(watch.requests()).first().contains_title);
    EXPECT_EQ(without_get_requests(watch.requests()).first().status, 200);
    EXPECT_EQ(without_get_requests(watch.requests()).last().status, 400);
    EXPECT_TRUE(watch.may_lack_requests()) << "the previous page may have sent more";

    const RequestWatch later_watch(run_);
    EXPECT_TRUE(without_get_requests(later_watch.requests()).isEmpty());
    EXPECT_FALSE(later_watch.may_lack_requests());
    open(u"/"_s);
    EXPECT_EQ(without_get_requests(watch.requests()).size(), 2);

    open(u"/designs/new"_s);
    EXPECT_EQ(without_get_requests(RequestWatch::requests_of_listing(run_)).size(), 2);
    RequestWatch::clear_earlier_pages(run_);
    EXPECT_TRUE(without_get_requests(RequestWatch::requests_of_listing(run_)).isEmpty());
}

TEST_F(RequestWatchTest, DoesNotChangeBehaviorOfPage) {
    constexpr auto USE_ALL = R"(
        const request = post(listing);
        const answer = await fetch(request);
        const problems = [request.bodyUsed, answer.bodyUsed, JSON.stringify(await answer.json())];
        const fail = async task => problems.push(await task().then(() => 'done', error => error.name));
        await fail(() => fetch());
        await fail(() => fetch('http://['));
        await fail(() => fetch(request));
        await fail(() => fetch(post('{}'), { signal: AbortSignal.abort() }));
        await new Promise(done => setTimeout(done, 100));
        return [...problems, ...window.errors];
    )";
    run_in_page(R"(
        window.errors = [];
        for (const type of ['error', 'unhandledrejection']) addEventListener(type, () => errors.push(type));
        const odd = document.createElement('p');
        odd.setAttribute('formcontrolname', 'title');
        odd.value = 1;
        document.documentElement.append(odd);
    )");
    EXPECT_EQ(run_in_page(USE_ALL), Json({true, false, "{}", "TypeError", "TypeError", "TypeError", "AbortError"}));
}

TEST_F(RequestWatchTest, LeavesOtherPagesUnmodified) {
    constexpr auto IS_MODIFIED = R"(
        const { fetch, Navigator, XMLHttpRequest, sentRequests } = arguments[0] ? frames[0] : window;
        const functions = [fetch, Navigator.prototype.sendBeacon, XMLHttpRequest.prototype.open, XMLHttpRequest.prototype.send];
        return Boolean(sentRequests) || functions.some(code => !String(code).includes('[native code]'));
    )";
    const auto is_modified = [&](bool in_frame = false) {
        return run_.browser().execute_script(QString::fromLatin1(IS_MODIFIED), {Json(in_frame)}) == Json(true);
    };
    EXPECT_TRUE(is_modified());
    run_.browser().execute_script(
        uR"(
        const frame = document.createElement('iframe');
        frame.src = '/designs/new';
        document.documentElement.append(frame);
        window.isThere = new Promise(done => frame.addEventListener('load', done));
    )"_s);
    run_.browser().execute_script(u"return isThere.then(() => null);"_s);
    EXPECT_FALSE(is_modified(true));
    for (const char* const path : {"/", "/signin", "/signin/password"}) {
        open(QString::fromLatin1(path));
        EXPECT_FALSE(is_modified()) << path;
    }
}
