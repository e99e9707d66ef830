#include "foundation/console.h"

#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

namespace {

constexpr std::size_t MAX_LINES = 10'000;  // maximum number of pending lines; any further line is dropped

/// Thread that writes to standard output, because writing to a full pipe blocks the calling thread.
class Writer {
public:
    Writer() {
        std::thread([this] { write_lines(); }).detach();
    }

    void add(QByteArray line) {
        {
            const std::lock_guard lock(mutex_);
            if (lines_.size() == MAX_LINES) return;
            lines_.push_back(std::move(line));
        }
        filled_.notify_one();
    }

    bool wait_until_written() {
        std::unique_lock lock(mutex_);
        return emptied_.wait_for(lock, std::chrono::milliseconds(500), [this] { return lines_.empty(); });
    }

private:
    [[noreturn]] void write_lines() {
        std::unique_lock lock(mutex_);
        for (;;) {
            filled_.wait(lock, [this] { return !lines_.empty(); });
            const QByteArray line = lines_.front();
            lock.unlock();
            std::fwrite(line.constData(), 1, static_cast<std::size_t>(line.size()), stdout);
            std::fflush(stdout);
            lock.lock();
            lines_.pop_front();
            if (lines_.empty()) emptied_.notify_all();
        }
    }

    std::mutex mutex_;
    std::condition_variable filled_;
    std::condition_variable emptied_;
    std::deque<QByteArray> lines_;  ///< pending lines, including the one being written
};

Writer& writer() {
    static auto* const instance = new Writer;  // never destroyed: its detached thread runs until the process exits
    return *instance;
}

}  // namespace

namespace console {

void print(const QString& line) { writer().add(line.toUtf8() + '\n'); }

bool flush() { return writer().wait_until_written(); }

}  // namespace console
