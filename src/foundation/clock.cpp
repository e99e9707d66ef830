#include "foundation/clock.h"

#include <QMutex>

using namespace Qt::StringLiterals;

namespace {

/// Function that replaces the system clock in tests. Never destroyed, because other threads may read the time until the
/// process exits.
struct Source {
    QMutex mutex;
    std::function<clock_time::TimePoint()> replacement;
};

Source& source() {
    static auto* const instance = new Source;
    return *instance;
}

int microseconds(clock_time::TimePoint time) {
    using namespace std::chrono;
    return static_cast<int>((duration_cast<std::chrono::microseconds>(time.time_since_epoch()) % seconds(1)).count());
}

QDateTime to_local(clock_time::TimePoint time) {
    using namespace std::chrono;
    return QDateTime::fromMSecsSinceEpoch(duration_cast<std::chrono::milliseconds>(time.time_since_epoch()).count());
}

}  // namespace

namespace clock_time {

TimePoint now() {
    Source& clock = source();
    const QMutexLocker lock(&clock.mutex);
    return clock.replacement ? clock.replacement() : std::chrono::system_clock::now();
}

QDateTime local_now() { return to_local(now()); }

qint64 milliseconds() { return to_local(now()).toMSecsSinceEpoch(); }

void set_source(std::function<TimePoint()> replacement) {
    Source& clock = source();
    const QMutexLocker lock(&clock.mutex);
    clock.replacement = std::move(replacement);
}

QString log_timestamp(TimePoint time) {
    return to_local(time).toString(u"yyyy-MM-dd HH:mm:ss"_s) +
           u".%1"_s.arg(microseconds(time), 6, 10, QLatin1Char('0'));
}

QString iso_timestamp(TimePoint time) {
    const QString whole = to_local(time).toString(u"yyyy-MM-ddTHH:mm:ss"_s);
    const int fraction = microseconds(time);
    return fraction == 0 ? whole : whole + u".%1"_s.arg(fraction, 6, 10, QLatin1Char('0'));
}

QString readable_timestamp(TimePoint time) { return to_local(time).toString(u"yyyy-MM-dd_HH-mm-ss"_s); }

QString compact_timestamp(TimePoint time) { return to_local(time).toString(u"yyyyMMdd-HHmmss"_s); }

}  // namespace clock_time
