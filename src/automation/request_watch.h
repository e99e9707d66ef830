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
    bool sends_file = false;        ///< or a piece of one
    qint64 file_size = 0;           ///< of what it sends
    qint64 whole_size = 0;          ///< of the file that this belongs to
    bool carries_title = false;     ///< one that stands in the listing form
    std::optional<int> status;      ///< none: no answer yet; 0: there was none
    bool is_led_away = false;       ///< to a page for people, such as the sign-in
    bool names_error = false;       ///< the answer does, whatever its status
    std::chrono::milliseconds age;  ///< since it was sent, or answered
};

/// Notes what the page sends from now on. It also tells of a page that has been left meanwhile.
class RequestWatch {
public:
    explicit RequestWatch(RunContext& run);

    QList<PageRequest> requests() const;  ///< in the order in which they were sent
    bool has_missed_any() const;          ///< pages may send in ways that cannot be watched

    static QList<PageRequest> all_of_page(RunContext& run);  ///< since anybody watches it

private:
    RunContext& run_;
    const qsizetype first_;
};
