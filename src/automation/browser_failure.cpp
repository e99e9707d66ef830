#include "automation/browser_failure.h"

#include "webdriver/error.h"
#include "webdriver/process_group.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

/// Chrome leaves a link in its profile that names its computer and process: "desk-4711".
bool is_profile_in_use(const QString& profile_folder) {
    const QString owner = QFileInfo(QFileInfo(profile_folder + u"/SingletonLock"_s).symLinkTarget()).fileName();
    bool is_number = false;
    const qint64 pid = owner.section(u'-', -1).toLongLong(&is_number);
    return is_number && webdriver::ProcessGroup::is_running(pid);
}

}  // namespace

BrowserFailure explain_browser_failure(const std::exception& error, const QString& profile_folder) {
    const QString details = QString::fromUtf8(error.what());
    const QString text = details.toLower();
    const auto* const failure = dynamic_cast<const webdriver::WebDriverError*>(&error);
    if (failure && failure->code() == u"driver not found")
        return {u"ChromeDriver Not Found"_s,
                u"ChromeDriver is missing. Please put it into the folder \"%1\" or install it on your system."_s.arg(
                    QDir::toNativeSeparators(QCoreApplication::applicationDirPath() + u"/drivers"_s)),
                details};
    if (text.contains(u"user data directory is already in use") || is_profile_in_use(profile_folder))
        return {
            u"Browser Is Already Running"_s,
            u"The automation browser is already open. Please close the Chrome window opened by the app and click 'Run' again."_s,
            details};
    if (text.contains(u"cannot find chrome binary"))
        return {
            u"Chrome Not Found"_s,
            u"Could not find the Google Chrome browser on your system. Please make sure it is installed in the default location."_s,
            details};
    if (text.contains(u"chromedriver") && text.contains(u"version"))
        return {
            u"Driver Version Mismatch"_s,
            u"Your ChromeDriver version does not match your installed Chrome browser version. Please update chromedriver.exe to match your Chrome version."_s,
            details};
    return {
        u"Browser Error"_s,
        u"Could not start the Chrome browser. Please ensure Chrome is installed and not blocked by antivirus software."_s,
        details};
}
