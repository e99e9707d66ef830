#include "foundation/http_client.h"

#include <QUrl>

#include <curl/curl.h>

#include <algorithm>
#include <optional>

using namespace Qt::StringLiterals;
using std::chrono::milliseconds;
using std::chrono::steady_clock;

namespace {

constexpr milliseconds LONGEST_POLL = std::chrono::minutes(1);
constexpr milliseconds SENDING_POLL{50};  // Windows may not tell when a connection takes more again

struct Answer {
    QByteArray body;
    qsizetype most_bytes;
};

std::size_t collect(char* data, std::size_t size, std::size_t count, void* target) {
    auto* const answer = static_cast<Answer*>(target);
    const auto bytes = static_cast<qsizetype>(size * count);
    if (answer->most_bytes > 0 && answer->body.size() + bytes > answer->most_bytes) return 0;
    answer->body.append(data, bytes);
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
            return {Failure::BadAddress, u"The service's address is not valid."_s};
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
            return {Failure::TimedOut, u"The service did not answer in time."_s};
        case CURLE_WRITE_ERROR:
            return {Failure::Endless, u"The service's answer did not come to an end."_s};
        case CURLE_SSL_CONNECT_ERROR:
            return {Failure::Untrusted, u"No secure connection to the service could be made."_s};
        case CURLE_PEER_FAILED_VERIFICATION:
            return {Failure::Untrusted, u"The service's certificate cannot be trusted."_s};
        default:
            return {Failure::Other, QString::fromLatin1(curl_easy_strerror(code))};
    }
}

/// How long a request may still take, by its deadline and by how long nothing has moved.
class Patience {
public:
    explicit Patience(const http::Request& request) : request_(request) {}

    void notice_bytes(CURL* easy) {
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

    milliseconds left() const {
        const auto now = steady_clock::now();
        milliseconds left = sent_ < request_.body.size() ? SENDING_POLL : LONGEST_POLL;
        if (request_.deadline.count() > 0) left = std::min(left, until(start_ + request_.deadline, now));
        if (request_.silence.count() > 0) left = std::min(left, until(last_byte_ + request_.silence, now));
        if (request_.answer_time.count() > 0) left = std::min(left, until(last_sent_ + request_.answer_time, now));
        return left;
    }

    /// What it is called when nothing is left.
    CURLcode end() const {
        const bool is_endless =
            request_.answer_time.count() > 0 && steady_clock::now() >= last_sent_ + request_.answer_time;
        return is_endless ? CURLE_WRITE_ERROR : CURLE_OPERATION_TIMEDOUT;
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

    void prepare(const Request& request, curl_slist* headers, Answer& answer) const;
    std::optional<CURLcode> result() const;

    CURL* easy = nullptr;
    CURLM* multi = nullptr;
};

void Client::Handle::prepare(const Request& request, curl_slist* headers, Answer& answer) const {
    curl_easy_reset(easy);  // keeps the connection
    curl_easy_setopt(easy, CURLOPT_URL, request.url.toUtf8().constData());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, request.redirections > 0 ? 1L : 0L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, static_cast<long>(request.redirections));
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, request.url.startsWith(u"https:") ? "https" : "http,https");
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // or a request given up waits for a slow name server
    // Windows keeps its own list of certificates, and refuses one that it can't ask about. A virus scanner that looks
    // into the connection puts in such certificates.
    curl_easy_setopt(easy, CURLOPT_SSL_OPTIONS,
                     static_cast<long>(CURLSSLOPT_NATIVE_CA | CURLSSLOPT_REVOKE_BEST_EFFORT));
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, collect);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &answer);
    if (is_on_this_computer(request.url)) curl_easy_setopt(easy, CURLOPT_PROXY, "");
    if (request.method != "GET") {
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body.constData());
        curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, request.method.constData());
    }
}

std::optional<CURLcode> Client::Handle::result() const {
    int waiting = 0;
    while (const CURLMsg* const message = curl_multi_info_read(multi, &waiting))
        if (message->msg == CURLMSG_DONE) return message->data.result;
    return std::nullopt;
}

Client::Client() : handle_(std::make_unique<Handle>()) {}
Client::~Client() = default;

Response Client::send(const Request& request, const std::stop_token& stop) {
    Answer answer{{}, request.answer_size};
    curl_slist* headers = curl_slist_append(nullptr, "Expect:");  // or large bodies wait a second for a "go on"
    for (const auto& [name, value] : request.headers)
        headers = curl_slist_append(headers, (name + ": " + value).constData());
    handle_->prepare(request, headers, answer);
    curl_multi_add_handle(handle_->multi, handle_->easy);

    std::optional<CURLcode> result;
    Patience patience(request);
    {
        const std::stop_callback wake(stop, [this] { curl_multi_wakeup(handle_->multi); });
        while (!result && !stop.stop_requested()) {
            int running = 0;
            curl_multi_perform(handle_->multi, &running);
            result = handle_->result();
            patience.notice_bytes(handle_->easy);
            const milliseconds left = patience.left();
            if (!result && left <= milliseconds::zero()) result = patience.end();
            if (!result) curl_multi_poll(handle_->multi, nullptr, 0, static_cast<int>(left.count()), nullptr);
        }
    }
    long status = 0;
    curl_easy_getinfo(handle_->easy, CURLINFO_RESPONSE_CODE, &status);
    curl_multi_remove_handle(handle_->multi, handle_->easy);
    curl_slist_free_all(headers);

    if (!result) throw Error(Failure::GivenUp, u"The request was given up."_s);
    if (*result != CURLE_OK) throw to_error(*result);
    return {static_cast<int>(status), std::move(answer.body)};
}

}  // namespace http
