#pragma once

#include <QList>
#include <QString>

#include <chrono>
#include <optional>

class RunContext;

/// A request that the page sent by itself.
struct PageRequest {
    QString method = QStringLiteral("GET");
    QString address;
    qint64 byte_count = 0;          ///< of what it sends beside texts
    bool is_picture = false;        ///< by the type of these bytes, which the pieces of a file don't have
    bool carries_title = false;     ///< one that stands in the listing form
    std::optional<int> status;      ///< none: no answer yet; 0: there was none
    bool is_led_away = false;       ///< to a page for people, such as the sign-in
    bool names_error = false;       ///< the answer does, whatever its status
    bool is_withdrawn = false;      ///< by the page itself, before there was an answer
    std::chrono::milliseconds age;  ///< since it was sent, or answered

    /// Pages also send measurements as bytes, and nobody minds when those are blocked.
    bool sends_file() const { return is_picture || byte_count > 100'000; }

    /// A page may count its attempts in the address's query.
    bool repeats(const PageRequest& other) const;
};

/// Notes what the page sends from now on. It also tells of pages that have been left meanwhile.
class RequestWatch {
public:
    /// Has each design's page that the current tab opens from now on noted from its first moment on. Others are noted
    /// from their first watch on, and may have kept the browser's own functions, by which nobody sees them send.
    static void see_all_from_the_start(RunContext& run);

    explicit RequestWatch(RunContext& run);

    struct Requests {
        QList<PageRequest> before;  ///< this watch, by the listing's pages
        QList<PageRequest> since;
    };
    Requests all_requests() const;  ///< in the order in which they were sent
    QList<PageRequest> requests() const { return all_requests().since; }
    bool has_missed_any() const;  ///< pages may send in ways that cannot be watched; the latest watch knows

    /// To be called when a listing's page is there: what was sent before belongs to another one.
    static void forget_left_pages(RunContext& run);
    static QList<PageRequest> all_of_page(RunContext& run);  ///< and of the listing's pages before it

private:
    RunContext& run_;
    const qsizetype first_;
};
