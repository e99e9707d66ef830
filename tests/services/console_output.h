#pragma once

#include "foundation/background_task.h"
#include "foundation/console.h"

#include <gtest/gtest.h>

#include <QString>

/// API key for tests, long enough not to occur anywhere by chance.
inline const QString KEY = QStringLiteral("AIzaSyFakeKey-0123456789abcdefghijklmno");

/// Runs `work` like run_in_background(), but in this thread, and returns its value or the error that it threw.
template <typename Work>
TaskResultOf<Work> result_of(Work work) {
    return run_catching(work, TaskControl({}, {}));
}

/// Captures the console output during its lifetime and checks that the output never contains the API key.
class ConsoleOutput {
public:
    ConsoleOutput() { testing::internal::CaptureStdout(); }
    ~ConsoleOutput() {
        if (!has_ended_) end();
    }
    QString end() {
        has_ended_ = true;
        console::flush();
        const QString output = QString::fromStdString(testing::internal::GetCapturedStdout());
        EXPECT_FALSE(output.contains(KEY)) << output.toStdString();
        return output;
    }

private:
    bool has_ended_ = false;
};
