#include "services/service_messages.h"
#include "foundation/app_config.h"

#include <gtest/gtest.h>

#include <QTextDocumentFragment>

using namespace Qt::StringLiterals;

namespace {

QString shown(const QString& markup) { return QTextDocumentFragment::fromHtml(markup).toPlainText(); }

}  // namespace

TEST(ServiceMessages, ALineShowsWhatTheServiceSaidAndNoMarkupOfIts) {
    const QString message = u"Error: <b>5 & 6</b>"_s;
    const service_messages::Line line = service_messages::line(message, AppConfig::DANGER_COLOR);
    EXPECT_EQ(line.text, u"<font color='#EF4444'>Error: &lt;b&gt;5 &amp; 6&lt;/b&gt;</font>"_s);
    EXPECT_EQ(line.tooltip, QString());
}

TEST(ServiceMessages, ALongLineIsCutAndItsTooltipHoldsAll) {
    const QString message = u"<i>"_s + u"😀"_s.repeated(148);
    const service_messages::Line line = service_messages::line(message, AppConfig::DANGER_COLOR);
    EXPECT_EQ(shown(line.text), u"<i>"_s + u"😀"_s.repeated(146) + u'…');
    EXPECT_EQ(shown(line.tooltip), message);
}

TEST(ServiceMessages, ATranslationIsCompleteOnlyWithEveryLanguage) {
    EXPECT_EQ(service_messages::translations_complete({}).text,
              u"<font color='#10B981'>✔ All translations complete!</font>"_s);
    EXPECT_EQ(service_messages::translations_complete({u"French"_s, u"Japanese"_s}).text,
              u"<font color='#F59E0B'>Translation incomplete: French, Japanese</font>"_s);
}

TEST(ServiceMessages, ADialogTellsWhatToDoAndWhatTheServiceSaid) {
    const auto dialog = [](TaskError::Kind kind) {
        return service_messages::gemini_failure({kind, u"Our own sentence."_s, u"No <b>luck</b>."_s});
    };
    EXPECT_EQ(dialog(TaskError::QuotaUsedUp).title, u"Daily Usage Limit Reached"_s);
    EXPECT_EQ(dialog(TaskError::TooManyRequests).title, u"Too Many Requests"_s);
    EXPECT_EQ(dialog(TaskError::KeyRefused).title, u"API Key Problem"_s);
    EXPECT_EQ(dialog(TaskError::ServiceDisabled).title, u"API Key Problem"_s);
    EXPECT_TRUE(dialog(TaskError::ServiceDisabled).details.endsWith("\n\nGoogle's answer: No <b>luck</b>."_L1));

    EXPECT_TRUE(dialog(TaskError::Unreachable).details.startsWith("Please check your internet connection"_L1));
    EXPECT_EQ(dialog(TaskError::TimedOut).title, u"An Unexpected Error Occurred"_s);
    EXPECT_TRUE(dialog(TaskError::TimedOut).details.startsWith("Our own sentence."_L1));
}
