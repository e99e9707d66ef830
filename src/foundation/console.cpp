#include "foundation/console.h"

#include <QMutex>

#include <cstdio>

namespace console {

void print(const QString& line) {
    static auto* const mutex = new QMutex;  // detached threads print until the process has gone
    const QByteArray bytes = line.toUtf8() + '\n';
    const QMutexLocker lock(mutex);
    std::fwrite(bytes.constData(), 1, static_cast<std::size_t>(bytes.size()), stdout);
    std::fflush(stdout);
}

}  // namespace console
