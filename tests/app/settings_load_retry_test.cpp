#include "app/main_window.h"
#include "app/pages.h"
#include "foundation/app_paths.h"
#include "support/disk.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QLabel>
#include <QStackedWidget>

using namespace Qt::StringLiterals;

namespace {

/// Returns the figure shown below a title on the Analytics page.
QString figure_below(const QWidget& window, const QString& title) {
    for (const auto* const card : window.findChildren<QFrame*>(u"KpiCard"_s))
        if (card->findChild<QLabel*>(u"KpiTitle"_s)->text() == title)
            return card->findChild<QLabel*>(u"KpiValue"_s)->text();
    return {};
}

}  // namespace

TEST(SettingsLoadRetry, ShowsSettingsOnceFileBecomesReadable) {
    AppPaths::init_dirs();
    const QString hidden_file = AppPaths::APP_SETTINGS() + u".away"_s;
    put(hidden_file, "[General]\nANALYTICS_SUBMISSION_LOG=\"2025-03-01T14:05:09,Publish,2\"\n");
    ASSERT_TRUE(QDir().mkdir(AppPaths::APP_SETTINGS()));  // a folder at this path simulates an unreadable file
    MainWindow window;
    window.show();
    window.findChild<QStackedWidget*>()->setCurrentIndex(ANALYTICS_PAGE);
    EXPECT_TRUE(window.context().settings_load_retry.is_pending());
    EXPECT_EQ(figure_below(window, u"Total Submissions"_s), u"0");

    ASSERT_TRUE(QDir().rmdir(AppPaths::APP_SETTINGS()) && QFile::rename(hidden_file, AppPaths::APP_SETTINGS()));
    EXPECT_TRUE(wait_for([&] { return figure_below(window, u"Total Submissions"_s) == u"2"; }));
    EXPECT_FALSE(window.context().settings_load_retry.is_pending());
}
