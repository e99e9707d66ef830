#include "foundation/http_client.h"

#include <QUrl>

#include <curl/curl.h>

#include <algorithm>
#include <optional>

using namespace Qt::StringLiterals;
using std::chrono::milliseconds;
using std::chrono::steady_clock;

namespace {

constexpr milliseconds MAX_POLL_INTERVAL = std::chrono::minutes(1);
constexpr milliseconds SENDING_POLL_INTERVAL{50};  // short, because Windows may not report when more data can be sent

struct ResponseBody {
    QByteArray bytes;
    qsizetype max_size;  ///< in bytes; 0 means no limit
};

std::size_t append_to_body(char* data, std::size_t size, std::size_t count, void* target) {
    auto* const body = static_cast<ResponseBody*>(target);
    const auto received = static_cast<qsizetype>(size * count);
    if (body->max_size > 0 && body->bytes.size() + received > body->max_size) return 0;
    body->bytes.append(data, received);
    return size * count;
}

bool is_on_this_computer(const QString& url) {
    const QString host = QUrl(url).host();
    return host == u"localhost" || host == u"127.0.0.1" || host == u"::1";
}

http::Error to_error(CURLcode code) {
    using http::Failure;
    switch (code) {
        case CURLE_URL_MALFORMAT:
        case CURLE_UNSUPPORTED_PROTOCOL:
            return {Failure::InvalidUrl, u"The service's address is not valid."_s};
        case CURLE_COULDNT_RESOLVE_HOST:
        case CURLE_COULDNT_RESOLVE_PROXY:
        case CURLE_COULDNT_CONNECT:
            return {Failure::Unreachable, u"The service cannot be reached."_s};
        case CURLE_GOT_NOTHING:
        case CURLE_SEND_ERROR:
        case CURLE_RECV_ERROR:
        case CURLE_PARTIAL_FILE:
            return {Failure::ConnectionLost, u"The connection was lost."_s};
        case CURLE_OPERATION_TIMEDOUT:
            return {Failure::TimedOut, u"The service did not respond in time."_s};
        case CURLE_WRITE_ERROR:
            return {Failure::ResponseTooLarge, u"The service's response was too large."_s};
        case CURLE_SSL_CONNECT_ERROR:
            return {Failure::Untrusted, u"A secure connection to the service could not be established."_s};
        case CURLE_PEER_FAILED_VERIFICATION:
            return {Failure::Untrusted, u"The service's certificate cannot be trusted."_s};
        default:
            return {Failure::Other, QString::fromLatin1(curl_easy_strerror(code))};
    }
}

/// Tracks how much time a request has left before one of its timeouts expires.
class TimeoutTracker {
public:
    explicit TimeoutTracker(const http::Request& request) : request_(request) {}

    void update(CURL* easy) {
        curl_off_t sent = 0;
        curl_off_t received = 0;
        curl_easy_getinfo(easy, CURLINFO_SIZE_UPLOAD_T, &sent);
        curl_easy_getinfo(easy, CURLINFO_SIZE_DOWNLOAD_T, &received);
        const auto now = steady_clock::now();
        if (sent != sent_) last_sent_ = now;
        if (sent != sent_ || received != received_) last_byte_ = now;
        sent_ = sent;
        received_ = received;
    }

    /// Returns how long to wait for network activity: until the next timeout expires, but at most one polling interval.
    milliseconds time_left() const {
        const auto now = steady_clock::now();
        milliseconds left = sent_ < request_.body.size() ? SENDING_POLL_INTERVAL : MAX_POLL_INTERVAL;
        if (request_.timeout.count() > 0) left = std::min(left, until(start_ + request_.timeout, now));
        if (request_.idle_timeout.count() > 0) left = std::min(left, until(last_byte_ + request_.idle_timeout, now));
        if (request_.response_timeout.count() > 0)
            left = std::min(left, until(last_sent_ + request_.response_timeout, now));
        return left;
    }

private:
    static milliseconds until(steady_clock::time_point end, steady_clock::time_point now) {
        return std::chrono::ceil<milliseconds>(end - now);
    }

    const http::Request& request_;
    const steady_clock::time_point start_ = steady_clock::now();
    steady_clock::time_point last_byte_ = start_;
    steady_clock::time_point last_sent_ = start_;
    curl_off_t sent_ = 0;
    curl_off_t received_ = 0;
};

}  // namespace

namespace http {

milliseconds time_left(steady_clock::time_point end) {
    return std::max(std::chrono::ceil<milliseconds>(end - steady_clock::now()), milliseconds(1));
}

Error::Error(Failure failure, QString message)
    : failure_(failure), message_(std::move(message)), utf8_(message_.toUtf8()) {}

struct Client::Handle {
    Handle() {
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        if (ready != CURLE_OK) throw to_error(ready);
        easy = curl_easy_init();
        multi = curl_multi_init();
        if (!easy || !multi) throw std::bad_alloc();
    }
    ~Handle() {
        curl_easy_cleanup(easy);
        curl_multi_cleanup(multi);
    }

    void prepare(const Request& request, curl_slist* headers, ResponseBody& body) const;
    std::optional<CURLcode> result() const;

    CURL* easy = nullptr;
    CURLM* multi = nullptr;
};

void Client::Handle::prepare(const Request& request, curl_slist* headers, ResponseBody& body) const {
    curl_easy_reset(easy);  // resets only the options; the connection stays open
    curl_easy_setopt(easy, CURLOPT_URL, request.url.toUtf8().constData());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, request.max_redirects > 0 ? 1L : 0L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, static_cast<long>(request.max_redirects));
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, request.url.startsWith(u"https:") ? "https" : "http,https");
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // lets cancelled requests end without waiting for DNS
    // Uses the system's certificates. On Windows, accepts a certificate whose revocation status can't be checked: virus
    // scanners that inspect the connection insert such certificates.
    curl_easy_setopt(easy, CURLOPT_SSL_OPTIONS,
                     static_cast<long>(CURLSSLOPT_NATIVE_CA | CURLSSLOPT_REVOKE_BEST_EFFORT));
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, append_to_body);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &body);
    if (is_on_this_computer(request.url)) curl_easy_setopt(easy, CURLOPT_PROXY, "");
    if (request.method != "GET") {
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body.constData());
        curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, request.method.constData());
    }
}

std::optional<CURLcode> Client::Handle::result() const {
    int remaining = 0;
    while (const CURLMsg* const message = curl_multi_info_read(multi, &remaining))
        if (message->msg == CURLMSG_DONE) return message->data.result;
    return std::nullopt;
}

Client::Client() : handle_(std::make_unique<Handle>()) {}
Client::~Client() = default;

Response Client::send(const Request& request, const std::stop_token& stop) {
    ResponseBody body{{}, request.max_response_size};
    // The empty value removes curl's "Expect: 100-continue" header, which can delay a large request by a second.
    curl_slist* headers = curl_slist_append(nullptr, "Expect:");
    for (const auto& [name, value] : request.headers)
        headers = curl_slist_append(headers, (name + ": " + value).constData());
    handle_->prepare(request, headers, body);
    curl_multi_add_handle(handle_->multi, handle_->easy);

    std::optional<CURLcode> result;
    TimeoutTracker timeouts(request);
    {
        const std::stop_callback wake(stop, [this] { curl_multi_wakeup(handle_->multi); });
        while (!result && !stop.stop_requested()) {
            int running = 0;
            curl_multi_perform(handle_->multi, &running);
            result = handle_->result();
            timeouts.update(handle_->easy);
            const milliseconds left = timeouts.time_left();
            if (!result && left <= milliseconds::zero()) result = CURLE_OPERATION_TIMEDOUT;
            if (!result) curl_multi_poll(handle_->multi, nullptr, 0, static_cast<int>(left.count()), nullptr);
        }
    }
    long status = 0;
    curl_easy_getinfo(handle_->easy, CURLINFO_RESPONSE_CODE, &status);
    curl_multi_remove_handle(handle_->multi, handle_->easy);
    curl_slist_free_all(headers);

    if (!result) throw Error(Failure::Cancelled, u"The request was cancelled."_s);
    if (*result != CURLE_OK) throw to_error(*result);
    return {static_cast<int>(status), std::move(body.bytes)};
}

}  // namespace http
