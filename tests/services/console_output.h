#pragma once

#include "foundation/background_task.h"
#include "foundation/console.h"

#include <gtest/gtest.h>

#include <QString>

/// Long enough not to appear anywhere by chance.
inline const QString KEY = QStringLiteral("AIzaSyFakeKey-0123456789abcdefghijklmno");

/// What the work comes to, here and now.
template <typename Work>
EndOf<Work> end_of(Work work) {
    return attempt(work, TaskControl({}, {}));
}

/// Everything that a person could read on the console while this lives. Nothing there may hold the key.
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
