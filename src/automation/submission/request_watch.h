#pragma once

#include <QList>
#include <QString>

#include <chrono>
#include <optional>

class RunContext;

/// HTTP request sent by the page's own scripts.
struct PageRequest {
    QString method = QStringLiteral("GET");
    QString address;
    qint64 byte_count = 0;  ///< size of the largest binary part of the body
    /// Whether a part of the body has an image MIME type. If the page sends an image in chunks, this is usually false,
    /// because chunks have no MIME type by default.
    bool is_image = false;
    bool contains_title = false;  ///< whether the body contains a title from the listing form
    /// HTTP status; nullopt while the request is pending, 0 if it got no response. If the request was redirected to a
    /// web page, such as the sign-in page, the status is 401, since that page's own status would look like a success.
    std::optional<int> status;
    bool was_redirected = false;    ///< whether the request was redirected to a web page, such as the sign-in page
    bool reports_error = false;     ///< whether the response's JSON reports an error, whatever the HTTP status
    bool was_aborted = false;       ///< whether the page aborted the request before a response arrived
    std::chrono::milliseconds age;  ///< time since the response or, while there is none, since the request was sent

    /// Returns whether the body contains an image or a large binary part. Smaller parts are ignored, since they may be
    /// analytics, whose failure does no harm.
    bool contains_file() const { return is_image || byte_count > 100'000; }

    /// Returns whether both requests have the same method and address. Ignores the address's query, in which a page may
    /// number its attempts.
    bool has_same_target(const PageRequest& other) const;
};

/// Log of the requests that the design page sends, including those of earlier pages in the same tab.
class RequestWatch {
public:
    /// Logs the requests of every design page that the current tab opens from now on, starting before the page's own
    /// scripts run. On other pages, logging starts only when a RequestWatch is created. It may then miss some requests:
    /// logging replaces the browser's functions for sending requests, but scripts may have kept references to the
    /// original ones.
    static void record_from_page_start(RunContext& run);

    explicit RequestWatch(RunContext& run);

    struct Requests {
        QList<PageRequest> before;  ///< requests sent before the RequestWatch was created
        QList<PageRequest> since;
    };
    Requests all_requests() const;  ///< returns the requests in the order in which they were sent
    QList<PageRequest> requests() const { return all_requests().since; }

    /// Returns whether the page may lack data because a GET request got no response or a server error. Ignores requests
    /// that fail although the marketplace can be reached, such as pings: they would fail on a new page, too. To find
    /// out, repeats the failed requests and those that have loaded data. Returns false if only the former fail again.
    bool may_lack_data() const;

    /// Returns whether the page may have sent requests to the marketplace that weren't recorded. Call this only on the
    /// page's latest RequestWatch: creating another one clears the browser's list of earlier requests.
    bool may_lack_requests() const;

    /// Deletes the logged requests of earlier pages. Call this after opening a listing's page, since earlier requests
    /// may belong to another listing.
    static void clear_earlier_pages(RunContext& run);

    /// Returns all logged requests, including those of earlier pages since the last clear_earlier_pages().
    static QList<PageRequest> requests_of_listing(RunContext& run);

private:
    RunContext& run_;
    const qsizetype first_;
};
