#pragma once

#include "foundation/background_task.h"
#include "foundation/console.h"
#include "foundation/task_pools.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QPointer>
#include <QStringList>

/// Long enough not to appear anywhere by chance.
inline const QString KEY = QStringLiteral("AIzaSyFakeKey-0123456789abcdefghijklmno");

/// Runs a task as a page does and waits until it has said all it has to say.
template <typename Signals>
void run_to_the_end(BackgroundTask* task, std::shared_ptr<Signals> signal_holder) {
    const QPointer<Signals> holder = signal_holder.get();
    signal_holder.reset();
    pools::tasks().start(task);
    ASSERT_TRUE(wait_for([&] { return holder.isNull(); }));
}

/// Everything that a person could read on the console while this lives. Nothing there may hold the key.
class ConsoleOutput {
public:
    ConsoleOutput() { testing::internal::CaptureStdout(); }
    QString end() {
        console::flush();
        const QString output = QString::fromStdString(testing::internal::GetCapturedStdout());
        EXPECT_FALSE(output.contains(KEY)) << output.toStdString();
        return output;
    }
};
