#include "automation/submission/request_watch.h"

#include "automation/run/run_context.h"
#include "foundation/endpoints.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

using namespace Qt::StringLiterals;

namespace {

/// Those of pages that were left come first, so each one keeps its number.
constexpr auto ALL_REQUESTS = R"(
    const allRequests = () =>
        [...(JSON.parse(sessionStorage.getItem('sentRequests')) ?? []), ...(window.sentRequests ?? [])];
)";

/// Nothing in here may fail in the page's sight, or change what it sends and gets.
constexpr auto NOTE_REQUESTS = R"(
    if (!window.sentRequests) {
        const LONGEST_TEXT = 1_000_000;  // what is longer is a file
        const quietly = async task => {
            try {
                return await task();
            } catch {
                return null;
            }
        };
        const isPicture = part => part instanceof Blob && part.type.startsWith('image/');
        const namesText = type => /^text|json|urlencoded/i.test(type);
        const isText = part => part instanceof Blob && namesText(part.type);
        const sizeOf = part => (part instanceof Blob ? part.size : part?.byteLength) || 0;
        const bytesIn = body => {
            const parts = (body instanceof FormData ? [...body.values()] : [body]).filter(part => !isText(part));
            return { count: Math.max(0, ...parts.map(sizeOf)), arePicture: parts.some(isPicture) };
        };
        const textsIn = async body => {
            if (body instanceof FormData) return textsInAll([...body.values()]);
            if (body instanceof Blob)
                return isPicture(body) || body.size > LONGEST_TEXT ? [] : textsIn(await body.text());
            if (body?.constructor === Object)
                return [JSON.stringify(body, (_, part) => (ArrayBuffer.isView(part) ? 0 : part))];
            if (typeof body !== 'string' && !(body instanceof URLSearchParams)) return [];
            return [String(body), ...new URLSearchParams(body).values()];
        };
        const textsInAll = async parts => (await Promise.all(parts.map(textsIn))).flat();
        // Pages also send notes about their visitors. What holds a title of the form is no such note.
        const shownTitles = () => {
            const fields = [...document.querySelectorAll('[formcontrolname="title"]')];
            const titles = fields.map(field => String(field.value ?? '').trim()).filter(Boolean);
            return titles.flatMap(title => [title, JSON.stringify(title).slice(1, -1)]);
        };
        const carryAny = async (titles, parts) =>
            (await textsInAll(parts)).some(text => titles.some(title => text.includes(title)));
        const contentOf = body => {
            if (!(body instanceof Request)) return body;
            const type = body.headers.get('content-type');
            if (namesText(type)) return body.text();
            return /^multipart/i.test(type) ? body.formData() : body.blob();
        };
        // Some sites refuse with status 200, and only their answer says so.
        const namesError = answer => {
            const error = answer?.error || answer?.errors;
            const isAny = Object(error) === error ? Object.keys(error).length > 0 : Boolean(error);
            return isAny || answer?.success === false || ['error', 'fail'].includes(answer?.status);
        };
        // Computers set their other clock, and a page's own one begins with it.
        const now = () => performance.timeOrigin + performance.now();
        const note = (method, address, body, answer) => quietly(async () => {
            const titles = shownTitles();  // the form may go at once
            const request = { method: String(method ?? 'GET').toUpperCase(),
                              address: new URL(address, document.baseURI).href, bytes: bytesIn(null), title: false,
                              status: null, ledAway: false, isWithdrawn: false, error: false, time: now() };
            window.sentRequests.push(request);
            await quietly(async () => {
                const content = await contentOf(body);
                request.bytes = bytesIn(content);
                request.title = await carryAny(titles, [content]);
            });
            const { status, source, type, content, isWithdrawn = false } = await answer;
            const ledAway = source !== request.address && /^text\/html/i.test(type);
            Object.assign(request, { heard: ledAway ? 401 : status, ledAway, isWithdrawn });
            const error = namesError(await content);
            // With its status it counts: until all texts are read, a refusal looks like a success.
            Object.assign(request, { status: request.heard, time: now(), error });
        });

        const { fetch } = window;
        const copyOf = request => {
            try {
                return request instanceof Request && request.method !== 'GET' ? request.clone() : null;
            } catch {
                return null;  // it was sent before, and can't be again
            }
        };
        const fetched = async answer => {
            try {
                const response = await answer;
                const type = response.headers.get('content-type');
                const content = /json/i.test(type) ? quietly(() => response.clone().json()) : null;
                return { status: response.status, source: response.url, type, content };
            } catch (error) {
                return { status: 0, isWithdrawn: error?.name === 'AbortError' };
            }
        };
        window.fetch = function (...request) {
            const [resource, options] = request;
            const body = options?.body ?? copyOf(resource);
            const answer = fetch.apply(this, request);
            note(options?.method ?? resource?.method, resource?.url ?? resource, body, fetched(answer));
            return answer;
        };

        const { open, send } = XMLHttpRequest.prototype;
        const opened = new WeakMap();
        XMLHttpRequest.prototype.open = function (...request) {
            opened.set(this, request);
            return open.apply(this, request);
        };
        const loaded = request => {
            const answer = { status: request.status, source: request.responseURL,
                             type: request.getResponseHeader('content-type') };
            try {
                const { response } = request;
                return { ...answer, content: typeof response === 'string' ? JSON.parse(response) : response };
            } catch {
                return answer;  // it is no JSON
            }
        };
        XMLHttpRequest.prototype.send = function (...request) {
            const [method, address] = opened.get(this) ?? ['GET', ''];
            const answer = new Promise(done => {
                this.addEventListener('abort', () => done({ status: 0, isWithdrawn: true }), { once: true });
                this.addEventListener('loadend', () => done(loaded(this)), { once: true });
            });
            send.apply(this, request);
            note(method, address, request[0], answer);
        };

        // Nobody hears an answer to these.
        const unheard = { Navigator: 'sendBeacon', ServiceWorker: 'postMessage', WebSocket: 'send',
                          Worker: 'postMessage' };
        for (const [type, name] of Object.entries(unheard)) {
            const prototype = window[type]?.prototype ?? {};
            const send = prototype[name];
            prototype[name] = function (...message) {
                quietly(async () => {
                    if (await carryAny(shownTitles(), message)) window.hasSentUnheard = true;
                });
                return send.apply(this, message);
            };
        }

        window.sentRequests = [];
        addEventListener('pagehide', () => {
            // A page may leave with the answer, before anybody has read it.
            const left = request => ({ ...request, status: request.status ?? request.heard ?? 0 });
            quietly(() => sessionStorage.setItem('sentRequests', JSON.stringify(allRequests().map(left))));
            window.sentRequests = [];
        });
    }
)";

/// Frames may belong to anybody, and the sign-in is nobody else's business.
constexpr auto IS_DESIGN_PAGE = "window === top && location.host === %1 && location.pathname.startsWith('/designs/')";

constexpr auto BEGIN_WATCH = R"(
    window.hasSentUnheard = false;
    performance.clearResourceTimings();  // a browser notes only so many
    return allRequests().length;
)";

constexpr auto READ_REQUESTS = R"(
    const now = performance.timeOrigin + performance.now();
    return allRequests().map(request => ({ ...request, age: now - request.time }));
)";

/// The browser's own list names them all once they are answered, but not what was sent. Of a page that has been left
/// nobody knows, and no watch has begun on the next one: null.
constexpr auto READ_MISSED_ADDRESSES = R"(
    if (window.hasSentUnheard !== false) return null;
    const known = window.sentRequests.map(request => request.address);
    const isSent = ({ initiatorType }) => ['fetch', 'xmlhttprequest'].includes(initiatorType);
    const addresses = performance.getEntriesByType('resource').filter(isSent).map(entry => entry.name);
    return addresses.filter(address => !known.includes(address));
)";

QString joined(std::initializer_list<const char*> scripts) {
    QString all;
    for (const char* const script : scripts) all += QString::fromLatin1(script);
    return all;
}

QList<PageRequest> read_requests(RunContext& run) {
    QList<PageRequest> requests;
    for (const Json& note : run.browser().read_with_script(joined({ALL_REQUESTS, READ_REQUESTS}))) {
        const Json& status = note.at("status");
        requests.append({.method = json::to_text(note.at("method")),
                         .address = json::to_text(note.at("address")),
                         .byte_count = note.at("bytes").at("count").get<qint64>(),
                         .is_picture = note.at("bytes").at("arePicture").get<bool>(),
                         .carries_title = note.at("title").get<bool>(),
                         .status = status.is_number() ? std::optional(status.get<int>()) : std::nullopt,
                         .is_led_away = note.at("ledAway").get<bool>(),
                         .names_error = note.at("error").get<bool>(),
                         .is_withdrawn = note.at("isWithdrawn").get<bool>(),
                         .age = std::chrono::milliseconds(std::llround(note.at("age").get<double>()))});
    }
    return requests;
}

}  // namespace

bool PageRequest::repeats(const PageRequest& other) const {
    return method == other.method && address.section(u'?', 0, 0) == other.address.section(u'?', 0, 0);
}

void RequestWatch::see_all_from_the_start(RunContext& run) {
    const QString host = QString::fromStdString(json::from_text(endpoints::base_host()).dump());
    run.browser().add_early_script(u"if (%1) (() => {%2})();"_s.arg(QString::fromLatin1(IS_DESIGN_PAGE).arg(host),
                                                                    joined({ALL_REQUESTS, NOTE_REQUESTS})));
}

void RequestWatch::forget_left_pages(RunContext& run) {
    run.browser().read_with_script(u"sessionStorage.removeItem('sentRequests');"_s);
}

/// A page that came by another way has sent some already, which nobody saw.
RequestWatch::RequestWatch(RunContext& run)
    : run_(run),
      first_(run.browser().read_with_script(joined({ALL_REQUESTS, NOTE_REQUESTS, BEGIN_WATCH})).get<qsizetype>()) {}

RequestWatch::Requests RequestWatch::all_requests() const {
    const QList<PageRequest> all = read_requests(run_);
    return {.before = all.mid(0, first_), .since = all.mid(first_)};
}

QList<PageRequest> RequestWatch::all_of_page(RunContext& run) { return read_requests(run); }

bool RequestWatch::has_missed_any() const {
    const Json missed = run_.browser().read_with_script(QString::fromLatin1(READ_MISSED_ADDRESSES));
    // What other hosts get are measurements and reports of errors.
    return missed.is_null() || std::ranges::any_of(missed, [](const Json& address) {
               return endpoints::is_marketplace(json::to_text(address));
           });
}
