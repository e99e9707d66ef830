#include "services/service_notice.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ServiceNotice, ContainsAdviceAndTheServicesOwnMessage) {
    const auto dialog = [](TaskError::Kind kind) {
        return gemini_failure({kind, u"Our own sentence."_s, u"No <b>luck</b>."_s});
    };
    EXPECT_EQ(dialog(TaskError::QuotaExceeded).title, u"Daily Usage Limit Reached"_s);
    EXPECT_EQ(dialog(TaskError::TooManyRequests).title, u"Too Many Requests"_s);
    EXPECT_EQ(dialog(TaskError::KeyRejected).title, u"API Key Problem"_s);
    EXPECT_EQ(dialog(TaskError::ServiceDisabled).title, u"API Key Problem"_s);
    EXPECT_TRUE(dialog(TaskError::ServiceDisabled).details.endsWith("\n\nGoogle's answer: No <b>luck</b>."_L1));

    EXPECT_TRUE(dialog(TaskError::Unreachable).details.startsWith("Please check your internet connection"_L1));
    EXPECT_EQ(dialog(TaskError::TimedOut).title, u"An Unexpected Error Occurred"_s);
    EXPECT_TRUE(dialog(TaskError::TimedOut).details.startsWith("Our own sentence."_L1));
}
