#include "foundation/background_task.h"
#include "foundation/task_pools.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QList>
#include <QRegularExpression>
#include <QSemaphore>
#include <QThread>

#include <atomic>
#include <stdexcept>
#include <thread>
#include <vector>

namespace {

QString describe(const TaskError& error) { return QString::number(error.kind) + ": " + error.message; }

/// Receiver that records a task's reports and checks that they arrive on its own thread.
struct Receiver : QObject {
    QStringList reports;

    void record(const QString& report) {
        EXPECT_EQ(QThread::currentThread(), thread());
        reports.append(report);
    }
};

}  // namespace

TEST(RunInBackground, DeliversValueOrError) {
    const struct {
        std::function<int()> work;
        QString result, plain_value;
    } cases[] = {
        {[] { return 42; }, "42", "42"},
        {[]() -> int { throw TaskFailure(TaskError::File, "The file is in use."); }, "2: The file is in use.", "0"},
        {[]() -> int { throw std::runtime_error("no memory"); }, "0: no memory", "0"},
        {[]() -> int { throw 42; }, "0: The task failed for an unknown reason.", "0"},
    };
    for (const auto& test : cases) {
        Receiver receiver;
        run_in_background(pools::files(), &receiver, test.work, [&](const TaskResult<int>& result) {
            receiver.record(result ? QString::number(*result) : describe(result.error()));
        });
        ASSERT_TRUE(wait_for([&] { return !receiver.reports.isEmpty(); }));
        run_in_background(pools::files(), &receiver, test.work,
                          [&](int result) { receiver.record(QString::number(result)); });
        ASSERT_TRUE(wait_for([&] { return receiver.reports.size() == 2; }));
        EXPECT_EQ(receiver.reports, QStringList({test.result, test.plain_value}));
    }
}

TEST(RunInBackground, BusyReceiverGetsLatestProgressAndThenResult) {
    Receiver receiver;
    run_in_background(
        pools::files(), &receiver,
        [](const TaskControl& control) {
            for (int row = 1; row <= 1000; ++row) control.report(row, 1000);
        },
        [&](const TaskResult<>& result) { receiver.record(result ? "end" : "failure"); },
        [&](int done, int total) { receiver.record(QString::number(done) + '/' + QString::number(total)); });
    while (!pools::all_idle()) QThread::msleep(1);  // waits without processing the receiver's events
    ASSERT_TRUE(wait_for([&] { return receiver.reports.size() == 2; }));
    EXPECT_EQ(receiver.reports, QStringList({"1000/1000", "end"}));
}

TEST(RunInBackground, ReportsCancellationUnlessReceiverIsDestroyed) {
    const auto work = [](const TaskControl& control) {
        while (true) {
            control.throw_if_cancelled();
            QThread::msleep(1);
        }
    };
    Receiver receiver;
    auto destroyed = std::make_unique<Receiver>();
    std::stop_source cancels[] = {
        run_in_background(pools::files(), &receiver, work,
                          [&](const TaskResult<>& result) { receiver.record(describe(result.error())); }),
        run_in_background(pools::files(), destroyed.get(), work,
                          [&](const TaskResult<>&) { receiver.record("unexpected"); }),
    };
    destroyed.reset();
    for (std::stop_source& cancel : cancels) cancel.request_stop();
    ASSERT_TRUE(wait_for([&] { return pools::all_idle() && !receiver.reports.isEmpty(); }));
    QCoreApplication::processEvents();
    EXPECT_EQ(receiver.reports, QStringList("1: The task was cancelled."));
}

TEST(TaskPools, RunsTasksInOrderWithoutDelayingFiles) {
    QSemaphore go;
    std::atomic<int> running = 0;
    QList<int> order;  // needs no mutex, because only one task runs at a time
    for (int i = 0; i < 20; ++i) {
        pools::tasks().start([&, i] {
            EXPECT_EQ(++running, 1);
            if (i == 0) go.acquire();
            order.append(i);
            --running;
        });
    }
    EXPECT_FALSE(pools::all_idle());

    // The first task waits for this one, which can start only because file tasks have a separate thread pool.
    pools::files().start([&] { go.release(); });
    ASSERT_TRUE(wait_for(pools::all_idle));
    ASSERT_EQ(order.size(), 20);
    EXPECT_TRUE(std::ranges::is_sorted(order));
}

TEST(TaskPools, ShutdownDropsPendingTasksAndStopsOthers) {
    std::atomic<int> started = 0;
    for (int i = 0; i < 5; ++i) {
        pools::automation().start([&] {
            ++started;
            while (!pools::shutdown_token().stop_requested()) QThread::msleep(1);
        });
    }
    ASSERT_TRUE(wait_for([&] { return started == 1; }));
    pools::clear_pending();
    pools::request_shutdown();
    EXPECT_TRUE(wait_for(pools::all_idle));
    EXPECT_EQ(started, 1);
}

TEST(RegExpJit, ThreadsThatUsedRegularExpressionsEndCleanly) {
    const QRegularExpression number("port (\\d+)");
    std::atomic<int> found = 0;
    for (int round = 0; round < 20; ++round) {
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&] { found += number.match("on port 9515").captured(1) == "9515"; });
    }
    EXPECT_EQ(found, 80);
}
