#include "automation/submission/request_watch.h"

#include "automation/run/run_context.h"
#include "worker_fixture.h"

#include <algorithm>

using namespace Qt::StringLiterals;

/// The marketplace's pages send whatever a test wants.
class RequestWatchTest : public Worker {
protected:
    RequestWatchTest() {
        switches_.needs_sign_in = false;
        site_.set(switches_);
        for (int run = 0; run < 2; ++run) RequestWatch::see_all_from_the_start(run_);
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
            const post = (body, address = '/api/notes/accepted') => new Request(address, { method: 'POST', body });
        )") + QString::fromUtf8(script));
    }

    /// Without what the page asks for by itself.
    static QList<PageRequest> sent(QList<PageRequest> requests) {
        requests.removeIf([](const PageRequest& request) { return request.method == u"GET"; });
        return requests;
    }

    static bool is_answered(const QList<PageRequest>& requests, qsizetype count) {
        return requests.size() == count &&
               std::ranges::all_of(requests, [](const auto& one) { return one.status.has_value(); });
    }

    RunControl control_;
    RunContext run_{job_, browser(), control_, {}};
};

TEST_F(RequestWatchTest, ReadsWhatIsSentInEveryWay) {
    const struct {
        const char* script;
        bool carries_title = true;
        bool sends_file = false;
    } cases[] = {
        {"fetch('/api/notes/accepted', { method: 'POST', body: listing })"},
        {"fetch('/api/notes/accepted', { method: 'POST', body: new Blob([listing]) })"},
        {"fetch('/api/notes/accepted', { method: 'POST', body: inForm(new Blob([listing])) })"},
        {"fetch(post(listing)); form.remove()"},
        {"fetch(post(listing + ' '.repeat(2_000_000)))"},
        {"fetch(post(new URLSearchParams({ title })))"},
        {"fetch(post(inForm(title)))"},
        {"fetch(post('{}'), { body: listing })"},
        {"fetch(post('{}'))", false},
        {"fetch(post(' '.repeat(200_000)))", false},
        {"fetch(post(picture))", false, true},
        {"fetch(post(inForm(picture)))", false, true},
        {"const request = new XMLHttpRequest();"
         "request.open('POST', '/api/notes/accepted');"
         "request.send(new Blob([listing]))"},
    };
    for (const auto& [script, carries_title, sends_file] : cases) {
        SCOPED_TRACE(script);
        const RequestWatch watch(run_);
        run_in_page(script);
        ASSERT_TRUE(wait_for([&] { return is_answered(sent(watch.requests()), 1); }));
        const PageRequest request = sent(watch.requests()).first();
        EXPECT_EQ(request.address, site_.address(u"/api/notes/accepted"_s));
        EXPECT_EQ(request.carries_title, carries_title);
        EXPECT_EQ(request.sends_file(), sends_file);
        EXPECT_FALSE(watch.has_missed_any());
    }
}

TEST_F(RequestWatchTest, KnowsAnErrorThatOnlyTheAnswerNames) {
    const struct {
        const char* answer;
        bool names_error;
    } cases[] = {
        {R"({"id": 1, "error": null, "errors": [], "success": true, "status": 200})", false},
        {R"([{"status": "error"}])", false},
        {"null", false},
        {R"({"error": "The title is taken."})", true},
        {R"({"data": null, "errors": [{"message": "The title is taken."}]})", true},
        {R"({"success": false, "message": "The title is taken."})", true},
        {R"({"status": "fail"})", true},
    };
    for (const auto& [answer, names_error] : cases) {
        SCOPED_TRACE(answer);
        const RequestWatch watch(run_);
        run_in_page(QByteArray("fetch(post('{}', `data:application/json,").append(answer).append("`))").constData());
        ASSERT_TRUE(wait_for([&] { return is_answered(sent(watch.requests()), 1); }));
        EXPECT_EQ(sent(watch.requests()).first().names_error, names_error);
    }
}

TEST_F(RequestWatchTest, KnowsWhatThePageWithdraws) {
    const RequestWatch watch(run_);
    run_in_page(R"(
        const leaving = new AbortController();
        fetch(post('{}'), { signal: leaving.signal }).catch(() => {});
        leaving.abort();
        const request = new XMLHttpRequest();
        request.open('POST', '/api/notes/accepted');
        request.send('{}');
        request.abort();
        fetch(post('{}', 'https://nowhere.invalid/')).catch(() => {});
    )");
    ASSERT_TRUE(wait_for([&] { return is_answered(sent(watch.requests()), 3); }));
    for (const PageRequest& request : sent(watch.requests())) {
        EXPECT_EQ(request.status, 0);
        EXPECT_EQ(request.is_withdrawn, !request.address.contains(u"nowhere"));
    }
}

TEST_F(RequestWatchTest, MissesOnlyTheListingOfWhatNobodyAnswers) {
    const RequestWatch watch(run_);
    run_in_page("navigator.sendBeacon('/api/notes/accepted', new Blob(['{}']))");
    const auto is_listed = [this] {
        return run_in_page(
                   "return performance.getEntriesByType('resource').some(entry => entry.initiatorType === 'beacon')") ==
               Json(true);
    };
    ASSERT_TRUE(wait_for(is_listed));
    EXPECT_FALSE(watch.has_missed_any());
    run_in_page("navigator.sendBeacon('/api/notes/accepted', new Blob([listing]))");
    EXPECT_TRUE(wait_for([&] { return watch.has_missed_any(); }));
}

TEST_F(RequestWatchTest, GoesOnWhereOnePageFollowsAnother) {
    const RequestWatch watch(run_);
    run_in_page(R"(
        fetch('/api/notes/accepted', { method: 'POST', body: listing }).then(() => location.assign('/designs/new?next'));
    )");
    const auto is_next = [this] { return run_.browser().current_url().endsWith(u"?next"); };
    ASSERT_TRUE(wait_for(is_next));
    run_in_page("fetch(post('{}', '/api/notes/Refused'))");
    ASSERT_TRUE(wait_for([&] { return is_answered(sent(watch.requests()), 2); }));
    EXPECT_TRUE(sent(watch.requests()).first().carries_title);
    EXPECT_EQ(sent(watch.requests()).first().status, 200);
    EXPECT_EQ(sent(watch.requests()).last().status, 400);
    EXPECT_TRUE(watch.has_missed_any()) << "the left page may have sent more";

    const RequestWatch later(run_);
    EXPECT_TRUE(sent(later.requests()).isEmpty());
    EXPECT_FALSE(later.has_missed_any());
    open(u"/"_s);
    EXPECT_EQ(sent(watch.requests()).size(), 2);

    open(u"/designs/new"_s);
    EXPECT_EQ(sent(RequestWatch::all_of_page(run_)).size(), 2);
    RequestWatch::forget_left_pages(run_);
    EXPECT_TRUE(sent(RequestWatch::all_of_page(run_)).isEmpty());
}

TEST_F(RequestWatchTest, ChangesNothingForThePage) {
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

TEST_F(RequestWatchTest, StaysAwayFromAllOtherPages) {
    constexpr auto IS_TOUCHED = R"(
        const { fetch, Navigator, XMLHttpRequest, sentRequests } = arguments[0] ? frames[0] : window;
        const functions = [fetch, Navigator.prototype.sendBeacon, XMLHttpRequest.prototype.open, XMLHttpRequest.prototype.send];
        return Boolean(sentRequests) || functions.some(one => !String(one).includes('[native code]'));
    )";
    const auto is_touched = [&](bool in_frame = false) {
        return run_.browser().execute_script(QString::fromLatin1(IS_TOUCHED), {Json(in_frame)}) == Json(true);
    };
    EXPECT_TRUE(is_touched());
    run_.browser().execute_script(
        uR"(
        const frame = document.createElement('iframe');
        frame.src = '/designs/new';
        document.documentElement.append(frame);
        window.isThere = new Promise(done => frame.addEventListener('load', done));
    )"_s);
    run_.browser().execute_script(u"return isThere.then(() => null);"_s);
    EXPECT_FALSE(is_touched(true));
    for (const char* const path : {"/", "/signin", "/signin/password"}) {
        open(QString::fromLatin1(path));
        EXPECT_FALSE(is_touched()) << path;
    }
}
