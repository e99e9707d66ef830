#include "automation/browser/browser_failure.h"
#include "automation/browser/local_driver.h"
#include "foundation/endpoints.h"
#include "support/disk.h"
#include "webdriver/error.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>

using namespace Qt::StringLiterals;

namespace {

const webdriver::WebDriverError NO_DRIVER(u"driver not found"_s, u"chromedriver cannot be started"_s);

/// Fixture with a fake Chrome that only prints its version, and no ChromeDriver.
struct BrowserFailureTest : testing::Test {
    BrowserFailureTest() {
        qputenv("PATH", QFile::encodeName(QDir::homePath()));
        install_chrome("Google Chrome 131.0.6778.86 beta 2");
    }
    void install_chrome(const QByteArray& version) const {
        put(chrome, "#!/bin/sh\necho " + version + '\n');
        QFile::setPermissions(chrome, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    const QString chrome = QDir::homePath() + u"/google-chrome"_s;
};

QString all_text(const BrowserFailure& failure) {
    QString text = failure.message;
    for (const HelpStep& step : failure.steps) text += u'\n' + step.text + u' ' + step.url.toString();
    return text;
}

}  // namespace

TEST_F(BrowserFailureTest, ExplainsEachErrorMessageOfTheDriver) {
    const struct {
        const char* error;
        const char* title;
        const char* expected_text;
    } cases[] = {
        {"session not created: cannot find Chrome binary", "Chrome Not Found", "google.com/chrome"},
        {"session not created: probably user data directory is already in use", "Browser Is Already Running", "close"},
        {"This version of ChromeDriver only supports Chrome version 114\nCurrent browser version is 116.0.5845.97 with "
         "binary path C:\\chrome.exe",
         "Driver Version Mismatch", "must begin with 116"},
        {"This version of ChromeDriver only supports Chrome version 99", "Driver Version Mismatch",
         "is for Chrome 99, but you have Chrome 131"},
        {"This version of ChromeDriver only supports Chrome version 133\nCurrent browser version is 131.0.6778.86",
         "Driver Version Mismatch", "Relaunch"},
        {"session not created: Chrome instance exited. Examine ChromeDriver verbose log", "Browser Error",
         "antivirus"}};
    for (const auto& test : cases) {
        const BrowserFailure failure = explain_browser_failure(std::runtime_error(test.error), u"/nowhere"_s);
        EXPECT_EQ(failure.title, QLatin1StringView(test.title));
        EXPECT_TRUE(all_text(failure).contains(QLatin1StringView(test.expected_text)))
            << all_text(failure).toStdString();
        EXPECT_EQ(failure.details, QLatin1StringView(test.error));
    }
}

TEST_F(BrowserFailureTest, NamesDriverVersionForInstalledChrome) {
    BrowserFailure failure = explain_browser_failure(NO_DRIVER, u"/nowhere"_s);
    EXPECT_EQ(failure.title, u"ChromeDriver Not Found"_s);
    EXPECT_TRUE(failure.message.startsWith(u"ChromeDriver 131 is missing."_s)) << failure.message.toStdString();
    EXPECT_EQ(failure.steps.first().url, QUrl(endpoints::chrome_driver()));
    EXPECT_TRUE(all_text(failure).contains(QCoreApplication::applicationDirPath()));

    install_chrome("nothing");
    failure = explain_browser_failure(NO_DRIVER, u"/nowhere"_s);
    EXPECT_TRUE(failure.message.startsWith(u"ChromeDriver is missing."_s)) << failure.message.toStdString();

    QFile::remove(chrome);
    failure = explain_browser_failure(NO_DRIVER, u"/nowhere"_s);
    EXPECT_EQ(failure.title, u"Chrome Not Found"_s);
    EXPECT_EQ(failure.steps[0].url, QUrl(endpoints::chrome()));
    EXPECT_EQ(failure.steps[1].url, QUrl(endpoints::chrome_driver()));
}

TEST_F(BrowserFailureTest, NamesFolderOfDriverToReplace) {
    const std::runtime_error old("This version of ChromeDriver only supports Chrome version 99");
    for (const auto& [error, title] :
         {std::pair<const std::exception&, QString>(NO_DRIVER, u"ChromeDriver Won't Start"_s),
          {old, u"Driver Version Mismatch"_s}}) {
        const BrowserFailure failure = explain_browser_failure(error, u"/nowhere"_s, u"/app/drivers/old/driver"_s);
        EXPECT_TRUE(all_text(failure).contains(u"to replace the old one: file:///app/drivers/old\n"))
            << all_text(failure).toStdString();
        EXPECT_EQ(failure.title, title) << "the driver is not missing";
    }
}

TEST_F(BrowserFailureTest, DetectsRunningChromeWithSameProfile) {
    QFile::link(u"desk-of-me-%1"_s.arg(QCoreApplication::applicationPid()), QDir::homePath() + u"/SingletonLock"_s);
    EXPECT_EQ(explain_browser_failure(std::runtime_error("chrome crashed"), QDir::homePath()).title,
              u"Browser Is Already Running"_s);
}

TEST(LocalDriver, FindsNewestDriverInUnpackedFolders) {
    const QString folder = QDir::homePath() + u"/drivers"_s;
    const QString archive = u"/chromedriver-"_s + local_driver::PLATFORM;
    QDir().mkpath(folder + u'/' + local_driver::FILE_NAME);
    EXPECT_EQ(local_driver::find(folder), QString()) << "a folder is no driver";
    QDir().rmdir(folder + u'/' + local_driver::FILE_NAME);

    const QDateTime january = QDate(2026, 1, 1).startOfDay();
    const auto unpack = [&](const QString& place, int month) {
        QDir().mkpath(folder + place);
        QFile file(folder + place + u'/' + local_driver::FILE_NAME);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        ASSERT_TRUE(file.setFileTime(january.addMonths(month), QFile::FileModificationTime));
    };
    unpack(archive + archive, 0);
    EXPECT_TRUE(local_driver::find(folder).endsWith(archive + archive + u'/' + local_driver::FILE_NAME));
    unpack(archive, 2);
    unpack({}, 1);
    EXPECT_TRUE(local_driver::find(folder).endsWith(u"drivers"_s + archive + u'/' + local_driver::FILE_NAME))
        << "the newest one counts";
}
