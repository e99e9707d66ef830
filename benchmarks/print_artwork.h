#pragma once

#include <QFile>
#include <QImage>
#include <QString>
#include <QTemporaryDir>
#include <QThreadPool>

#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

/// Draws a soft-edged disc with a grainy band, which compresses worse than a flat color and better than a photograph.
inline QImage draw_artwork() {
    QImage image(4500, 5400, QImage::Format_RGBA8888);
    unsigned grain = 7;
    for (int y = 0; y < image.height(); ++y) {
        uchar* pixel = image.scanLine(y);
        for (int x = 0; x < image.width(); ++x, pixel += 4) {
            const double distance = std::hypot((x - 2250) / 2000.0, (y - 2700) / 2400.0);
            const auto alpha = static_cast<uchar>(std::clamp((1 - distance) * 2000, 0.0, 255.0));
            grain = grain * 1103515245 + 12345;
            const unsigned noise = y > 1800 && y < 3650 ? grain >> 30 : 0;
            pixel[0] = alpha ? static_cast<uchar>(60 + 120 * x / 4500 + noise) : 0;
            pixel[1] = alpha ? static_cast<uchar>(200 - 150 * y / 5400 + noise) : 0;
            pixel[2] = alpha ? static_cast<uchar>(((x / 300 + y / 300) % 2 ? 90 : 170) + noise) : 0;
            pixel[3] = alpha;
        }
    }
    return image;
}

/// Returns the path of the artwork to measure with. VANTRELLE_BENCH_INPUTS can name a folder with another artwork.png,
/// to compare other programs on the same file.
inline QString artwork_file() {
    static const QTemporaryDir folder;
    static const QString path = [] {
        if (const QString inputs = qEnvironmentVariable("VANTRELLE_BENCH_INPUTS"); !inputs.isEmpty())
            return inputs + QStringLiteral("/artwork.png");
        const QString own = folder.filePath(QStringLiteral("artwork.png"));
        draw_artwork().save(own);
        return own;
    }();
    return path;
}

/// Returns an entry of this process's status in megabytes: VmRSS is its current memory, VmHWM its peak.
inline double memory_mb(const QByteArray& entry) {
    QFile status(QStringLiteral("/proc/self/status"));
    if (!status.open(QIODevice::ReadOnly)) return 0;
    for (const QByteArray& line : status.readAll().split('\n'))
        if (line.startsWith(entry)) return line.simplified().split(' ').at(1).toDouble() / 1024;
    return 0;
}

/// Returns how many megabytes the work needs at its peak. It runs in a child process, since this process may have had a
/// higher peak before.
template <typename Work>
double peak_mb(Work work) {
    QThreadPool::globalInstance()->waitForDone();  // its threads would be missing in the new process
    malloc_trim(0);
    int ends[2];
    if (pipe(ends) != 0) return 0;
    double rise = 0;
    if (const pid_t child = fork(); child == 0) {
        const double before = memory_mb("VmRSS");
        work();
        rise = memory_mb("VmHWM") - before;
        _exit(write(ends[1], &rise, sizeof rise) == sizeof rise ? EXIT_SUCCESS : EXIT_FAILURE);
    } else if (child > 0) {
        if (read(ends[0], &rise, sizeof rise) != sizeof rise) rise = 0;
        waitpid(child, nullptr, 0);
    }
    close(ends[0]);
    close(ends[1]);
    return rise;
}
