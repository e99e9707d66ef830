#include "queue/cancel_watchdog.h"

#include "automation/browser/browser.h"
#include "automation/run/card_worker.h"
#include "foundation/console.h"
#include "foundation/task_pools.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int CHECK_INTERVAL_MS = 2000;

void print(const QString& text) { console::print(u"[CANCEL_ALL][WATCHDOG] "_s + text); }

}  // namespace

CancelWatchdog::CancelWatchdog(const Browser& browser, CloseBrowser close_browser)
    : browser_(browser), close_browser_(std::move(close_browser)) {
    timer_.setSingleShot(true);
    timer_.setInterval(CHECK_INTERVAL_MS);
    connect(&timer_, &QTimer::timeout, this, &CancelWatchdog::on_timeout);
}

void CancelWatchdog::schedule(const QString& reason, const std::weak_ptr<CardWorker>& worker) {
    reason_ = reason;
    last_cancelled_worker_ = worker;
    timer_.start();
}

void CancelWatchdog::stop() {
    if (timer_.isActive()) {
        timer_.stop();
        print(u"Watchdog timer stopped."_s);
    }
    last_cancelled_worker_.reset();
}

void CancelWatchdog::on_timeout() {
    const std::shared_ptr<CardWorker> worker = last_cancelled_worker_.lock();
    const bool is_browser_open = browser_.exists();
    print(u"timeout reason=%1 worker=%2 active_threads=%3 driver_active=%4"_s.arg(
        reason_, worker ? u"id=%1"_s.arg(reinterpret_cast<quintptr>(worker.get())) : u"none"_s,
        QString::number(pools::automation().activeThreadCount()), is_browser_open ? u"True"_s : u"False"_s));
    if (!worker && !is_browser_open) {
        print(u"System idle after cancel. Watchdog ending."_s);
        return;
    }
    if (worker) {
        worker->cancel();
        print(u"Re-issued cancel() to worker."_s);
    }
    if (is_browser_open) close_browser_(u"Cancel All watchdog follow-up"_s);
    timer_.start();
}
