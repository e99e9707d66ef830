#include "automation/request_watch.h"

#include "automation/run_context.h"

using namespace Qt::StringLiterals;

namespace {

/// A page that is left hands its notes to the next one of the same site.
constexpr auto NOTE_REQUESTS = R"(
    if (!window.sentRequests) {
        const isFile = body => body instanceof Blob || body instanceof FormData || body instanceof ArrayBuffer ||
                               ArrayBuffer.isView(body);
        const note = (method, address, body) => {
            const request = { method: String(method).toUpperCase(), address: new URL(address, document.baseURI).href,
                              file: isFile(body), status: null, time: Date.now() };
            window.sentRequests.push(request);
            return status => Object.assign(request, { status, time: Date.now() });
        };
        const { fetch } = window;
        window.fetch = (resource, options) => {
            const answer = fetch.call(window, resource, options);
            const end = note(options?.method ?? resource.method ?? 'GET', resource.url ?? resource, options?.body);
            answer.then(({ status }) => end(status), () => end(0));
            return answer;
        };
        const { open, send } = XMLHttpRequest.prototype;
        const opened = new WeakMap();
        XMLHttpRequest.prototype.open = function (...request) {
            opened.set(this, request);
            return open.apply(this, request);
        };
        XMLHttpRequest.prototype.send = function (body) {
            const [method, address] = opened.get(this) ?? ['GET', ''];
            const end = note(method, address, body);
            this.addEventListener('loadend', () => end(this.status));
            return send.call(this, body);
        };
        addEventListener('pagehide', () => sessionStorage.setItem('sentRequests', JSON.stringify(window.sentRequests)));
    }
    window.sentRequests = [];
    sessionStorage.removeItem('sentRequests');
)";

constexpr auto READ_REQUESTS = R"(
    const fromLeftPage = () => (JSON.parse(sessionStorage.getItem('sentRequests')) ?? [])
        .map(request => ({ ...request, status: request.status ?? 0 }));
    const requests = window.sentRequests ?? fromLeftPage();
    return requests.map(request => ({ ...request, age: Date.now() - request.time }));
)";

}  // namespace

RequestWatch::RequestWatch(RunContext& run) : run_(run) {
    run.browser().execute_script(QString::fromLatin1(NOTE_REQUESTS));
}

QList<PageRequest> RequestWatch::requests() const {
    QList<PageRequest> requests;
    for (const Json& note : run_.browser().read_with_script(QString::fromLatin1(READ_REQUESTS))) {
        const Json& status = note.at("status");
        requests.append({.method = json::to_text(note.at("method")),
                         .address = json::to_text(note.at("address")),
                         .sends_file = note.at("file").get<bool>(),
                         .status = status.is_number() ? std::optional(status.get<int>()) : std::nullopt,
                         .age = std::chrono::milliseconds(note.at("age").get<qint64>())});
    }
    return requests;
}
