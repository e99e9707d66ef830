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

QString told(const TaskError& error) { return QString::number(error.kind) + ": " + error.message; }

/// Takes down what a task says, and on which thread it heard it.
struct Listener : QObject {
    QStringList heard;

    void hear(const QString& report) {
        EXPECT_EQ(QThread::currentThread(), thread());
        heard.append(report);
    }
};

}  // namespace

TEST(RunInBackground, DeliversWhateverTheWorkComesTo) {
    const struct {
        std::function<int()> work;
        QString told, taken_as_value;
    } cases[] = {
        {[] { return 42; }, "42", "42"},
        {[]() -> int { throw TaskFailure(TaskError::File, "The file is in use."); }, "2: The file is in use.", "0"},
        {[]() -> int { throw std::runtime_error("no memory"); }, "0: no memory", "0"},
        {[]() -> int { throw 42; }, "0: The task failed for an unknown reason.", "0"},
    };
    for (const auto& test : cases) {
        Listener listener;
        run_in_background(pools::files(), &listener, test.work, [&](const TaskResult<int>& end) {
            listener.hear(end ? QString::number(*end) : told(end.error()));
        });
        ASSERT_TRUE(wait_for([&] { return !listener.heard.isEmpty(); }));
        run_in_background(pools::files(), &listener, test.work, [&](int end) { listener.hear(QString::number(end)); });
        ASSERT_TRUE(wait_for([&] { return listener.heard.size() == 2; }));
        EXPECT_EQ(listener.heard, QStringList({test.told, test.taken_as_value}));
    }
}

TEST(RunInBackground, ABusyReceiverHearsTheLatestProgressAndThenTheEnd) {
    Listener listener;
    run_in_background(
        pools::files(), &listener,
        [](const TaskControl& control) {
            for (int row = 1; row <= 1000; ++row) control.report(row, 1000);
        },
        [&](const TaskResult<>& end) { listener.hear(end ? "end" : "failure"); },
        [&](int done, int total) { listener.hear(QString::number(done) + '/' + QString::number(total)); });
    while (!pools::all_idle()) QThread::msleep(1);  // hears nothing meanwhile
    ASSERT_TRUE(wait_for([&] { return listener.heard.size() == 2; }));
    EXPECT_EQ(listener.heard, QStringList({"1000/1000", "end"}));
}

TEST(RunInBackground, CancelledWorkSaysSoAndADeadReceiverHearsNothing) {
    const auto work = [](const TaskControl& control) {
        while (true) {
            control.throw_if_cancelled();
            QThread::msleep(1);
        }
    };
    Listener listener;
    auto dead = std::make_unique<Listener>();
    std::stop_source cancels[] = {
        run_in_background(pools::files(), &listener, work,
                          [&](const TaskResult<>& end) { listener.hear(told(end.error())); }),
        run_in_background(pools::files(), dead.get(), work, [&](const TaskResult<>&) { listener.hear("a ghost"); }),
    };
    dead.reset();
    for (std::stop_source& cancel : cancels) cancel.request_stop();
    ASSERT_TRUE(wait_for([&] { return pools::all_idle() && !listener.heard.isEmpty(); }));
    QCoreApplication::processEvents();
    EXPECT_EQ(listener.heard, QStringList("1: It was cancelled."));
}

TEST(TaskPools, TasksRunOneAfterAnotherAndFilesDoNotWaitForThem) {
    QSemaphore go;
    std::atomic<int> running = 0;
    QList<int> order;  // only one task runs at a time, so nothing else guards it
    for (int i = 0; i < 20; ++i) {
        pools::tasks().start([&, i] {
            EXPECT_EQ(++running, 1);
            if (i == 0) go.acquire();
            order.append(i);
            --running;
        });
    }
    EXPECT_FALSE(pools::all_idle());

    // Were the pools one, this would never be reached while the first task waits.
    pools::files().start([&] { go.release(); });
    ASSERT_TRUE(wait_for(pools::all_idle));
    ASSERT_EQ(order.size(), 20);
    EXPECT_TRUE(std::ranges::is_sorted(order));
}

TEST(TaskPools, ShutdownDropsWhatHasNotBegunAndStopsTheRest) {
    std::atomic<int> started = 0;
    for (int i = 0; i < 5; ++i) {
        pools::automation().start([&] {
            ++started;
            while (!pools::shutdown_token().stop_requested()) QThread::msleep(1);
        });
    }
    ASSERT_TRUE(wait_for([&] { return started == 1; }));
    pools::clear_waiting();
    pools::request_shutdown();
    EXPECT_TRUE(wait_for(pools::all_idle));
    EXPECT_EQ(started, 1);
}

TEST(ThreadEnds, AThreadThatUsedARegularExpressionEndsWithoutHarm) {
    const QRegularExpression number("port (\\d+)");
    std::atomic<int> found = 0;
    for (int round = 0; round < 20; ++round) {
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&] { found += number.match("on port 9515").captured(1) == "9515"; });
    }
    EXPECT_EQ(found, 80);
}
