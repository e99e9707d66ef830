#include "foundation/console.h"

#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

namespace {

constexpr std::size_t MOST_LINES = 10'000;  // what nobody reads must not fill the memory

/// Writes in a thread of its own: a pipe that nobody reads holds up whoever writes to it.
class Writer {
public:
    Writer() {
        std::thread([this] { work(); }).detach();
    }

    void add(QByteArray line) {
        {
            const std::lock_guard lock(mutex_);
            if (lines_.size() == MOST_LINES) return;
            lines_.push_back(std::move(line));
        }
        filled_.notify_one();
    }

    bool wait_until_written() {
        std::unique_lock lock(mutex_);
        return emptied_.wait_for(lock, std::chrono::milliseconds(500), [this] { return lines_.empty(); });
    }

private:
    [[noreturn]] void work() {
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
    std::deque<QByteArray> lines_;  ///< the first one is being written
};

Writer& writer() {
    static auto* const instance = new Writer;  // detached threads print until the process has gone
    return *instance;
}

}  // namespace

namespace console {

void print(const QString& line) { writer().add(line.toUtf8() + '\n'); }

bool flush() { return writer().wait_until_written(); }

}  // namespace console
