#include "automation/request_watch.h"

#include "automation/run_context.h"

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

/// A page that is left hands its notes to the next one of the same site. Gives how many there are already.
constexpr auto NOTE_REQUESTS = R"(
    if (!window.sentRequests) {
        const isPicture = part => part instanceof Blob && part.type.startsWith('image/');
        const sizeOf = part => (part instanceof Blob ? part.size : part?.byteLength) || 0;
        const bytesIn = body => {
            const parts = body instanceof FormData ? [...body.values()] : [body];
            return { count: Math.max(0, ...parts.map(sizeOf)), arePicture: parts.some(isPicture) };
        };
        const textsIn = body => {
            if (body instanceof FormData) return [...body.values()];
            if (body?.constructor === Object) return [JSON.stringify(body, (_, part) => (ArrayBuffer.isView(part) ? 0 : part))];
            if (typeof body !== 'string' && !(body instanceof URLSearchParams)) return [];
            return [String(body), ...new URLSearchParams(body).values()];
        };
        // Pages also send notes about their visitors. What holds a title of the form is no such note.
        const carriesTitle = body => {
            const fields = [...document.querySelectorAll('[formcontrolname="title"]')];
            const titles = fields.map(field => field.value?.trim()).filter(Boolean);
            const written = titles.flatMap(title => [title, JSON.stringify(title).slice(1, -1)]);
            return textsIn(body).some(text => written.some(title => String(text).includes(title)));
        };
        // Computers set their other clock, and a page's own one begins with it.
        const now = () => performance.timeOrigin + performance.now();
        const note = (method, address, body) => {
            const request = { method: String(method).toUpperCase(), address: new URL(address, document.baseURI).href,
                              bytes: bytesIn(body), title: carriesTitle(body), status: null, ledAway: false,
                              error: false, time: now() };
            window.sentRequests.push(request);
            const end = (status, source, type) => {
                const ledAway = source !== request.address && /^text\/html/i.test(type);
                Object.assign(request, { status: ledAway ? 401 : status, ledAway, time: now() });
            };
            // Some sites say what went wrong only in the answer itself.
            const look = answer => {
                const error = answer?.error;
                request.error = typeof error === 'object' ? Object.keys(error ?? {}).length > 0 : Boolean(error);
            };
            return { end, look };
        };
        const { fetch } = window;
        window.fetch = (resource, options) => {
            const answer = fetch.call(window, resource, options);
            const { end, look } =
                note(options?.method ?? resource.method ?? 'GET', resource.url ?? resource, options?.body);
            answer.then(response => {
                const type = response.headers.get('content-type');
                const tell = () => end(response.status, response.url, type);
                if (!/json/i.test(type)) return tell();
                response.clone().json().then(look, () => {}).then(tell);  // until then, an error in it looks like none
            }, () => end(0));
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
            const { end, look } = note(method, address, body);
            this.addEventListener('loadend', () => {
                end(this.status, this.responseURL, this.getResponseHeader('content-type'));
                try {
                    look(typeof this.response === 'string' ? JSON.parse(this.response) : this.response);
                } catch {
                    // It is no JSON.
                }
            });
            return send.call(this, body);
        };
        // Nobody hears an answer to these.
        const unheard = { Navigator: 'sendBeacon', ServiceWorker: 'postMessage', WebSocket: 'send', Worker: 'postMessage' };
        for (const [type, name] of Object.entries(unheard)) {
            const prototype = window[type]?.prototype ?? {};
            const send = prototype[name];
            prototype[name] = function (...message) {
                try {
                    window.hasSentUnheard ||= message.some(carriesTitle);
                } catch {
                    // It is nothing that has a text.
                }
                return send.apply(this, message);
            };
        }
        addEventListener('pagehide', () => sessionStorage.setItem('sentRequests', JSON.stringify(window.sentRequests)));
        window.sentRequests = [];
        sessionStorage.removeItem('sentRequests');
    }
    window.hasSentUnheard = false;
    performance.clearResourceTimings();  // a browser notes only so many
    return window.sentRequests.length;
)";

constexpr auto READ_REQUESTS = R"(
    const fromLeftPage = () => (JSON.parse(sessionStorage.getItem('sentRequests')) ?? [])
        .map(request => ({ ...request, status: request.status ?? 0 }));
    const requests = window.sentRequests ?? fromLeftPage();
    return requests.slice(arguments[0]).map(request => ({ ...request, age: performance.timeOrigin + performance.now() - request.time }));
)";

/// The browser's own list names them all once they are answered, but not what was sent. Of a page that has been left
/// nobody knows.
constexpr auto HAS_MISSED_ANY = R"(
    const known = window.sentRequests?.map(request => request.address);
    const isSent = ({ initiatorType }) => ['fetch', 'xmlhttprequest', 'beacon'].includes(initiatorType);
    return !known || window.hasSentUnheard ||
        performance.getEntriesByType('resource').some(entry => isSent(entry) && !known.includes(entry.name));
)";

QList<PageRequest> read_requests(RunContext& run, qsizetype first) {
    QList<PageRequest> requests;
    for (const Json& note : run.browser().read_with_script(QString::fromLatin1(READ_REQUESTS), {Json(first)})) {
        const Json& status = note.at("status");
        requests.append({.method = json::to_text(note.at("method")),
                         .address = json::to_text(note.at("address")),
                         .byte_count = note.at("bytes").at("count").get<qint64>(),
                         .is_picture = note.at("bytes").at("arePicture").get<bool>(),
                         .carries_title = note.at("title").get<bool>(),
                         .status = status.is_number() ? std::optional(status.get<int>()) : std::nullopt,
                         .is_led_away = note.at("ledAway").get<bool>(),
                         .names_error = note.at("error").get<bool>(),
                         .age = std::chrono::milliseconds(std::llround(note.at("age").get<double>()))});
    }
    return requests;
}

}  // namespace

RequestWatch::RequestWatch(RunContext& run)
    : run_(run), first_(run.browser().read_with_script(QString::fromLatin1(NOTE_REQUESTS)).get<qsizetype>()) {}

QList<PageRequest> RequestWatch::requests() const { return read_requests(run_, first_); }

QList<PageRequest> RequestWatch::all_of_page(RunContext& run) { return read_requests(run, 0); }

bool RequestWatch::has_missed_any() const {
    return run_.browser().read_with_script(QString::fromLatin1(HAS_MISSED_ANY)) == Json(true);
}
