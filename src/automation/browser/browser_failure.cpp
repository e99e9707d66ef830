/*
 * Turns an exception from starting Chrome into a title, a message and, in some cases, help steps
 * for the user. The entry point classifies the error first by its code, then by phrases in its
 * lowercased text, and finally by looking for a Chrome that uses the profile. The two driver cases
 * may also query the installed Chrome, whose major version decides which driver the user is told
 * to download. The original error text is kept as the details in every case.
 */
#include "automation/browser/browser_failure.h"

#include "automation/browser/driver_help.h"
#include "automation/browser/installed_chrome.h"
#include "webdriver/error.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

/// Returns "131" for "131.0.6778.86". Chrome and ChromeDriver must have the same major version.
QString major_version(const QString& version) { return version.section(u'.', 0, 0); }

BrowserFailure explain_missing_driver(const QString& details, const QString& driver) {
    const std::optional<QString> chrome = installed_chrome::version();
    const QString number = major_version(chrome.value_or(QString()));
    // The title set here stands for a missing driver while Chrome is present; the other two
    // branches replace it. The number is empty if Chrome's version is unknown, and the steps then
    // leave out the version comparison.
    BrowserFailure failure{u"ChromeDriver Not Found"_s, {}, details, driver_help::install_driver(number, driver)};
    failure.steps.append(driver_help::resume());
    if (!chrome) {
        failure.title = u"Chrome Not Found"_s;
        failure.message =
            u"Google Chrome and ChromeDriver are missing. Vantrelle needs both to upload your listings."_s;
        failure.steps.prepend(driver_help::install_chrome());
    } else if (driver.isEmpty()) {
        failure.message =
            u"%1 is missing. Vantrelle needs this small program from Google to work with your Chrome."_s.arg(
                (u"ChromeDriver "_s + number).trimmed());
    } else {
        failure.title = u"ChromeDriver Won't Start"_s;
        failure.message = u"Your ChromeDriver cannot be started. Please replace it with a new one."_s;
    }
    return failure;
}

/// Explains that the versions don't match. Looks for them in the driver's message, such as "only supports Chrome
/// version 114" and "browser version is 116.0".
BrowserFailure explain_wrong_driver(const QString& details, const QString& driver) {
    static const QRegularExpression supported(u"supports chrome version (\\d+)"_s,
                                              QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression current(u"browser version is (\\d+)"_s, QRegularExpression::CaseInsensitiveOption);
    const QString driver_number = supported.match(details).captured(1);
    QString chrome_number = current.match(details).captured(1);
    // The driver's message may lack the browser version. The installed Chrome is asked only then,
    // because that can take a few seconds.
    if (chrome_number.isEmpty()) chrome_number = major_version(installed_chrome::version().value_or(QString()));

    const bool are_known = !driver_number.isEmpty() && !chrome_number.isEmpty();
    // With a driver for 116 and Chrome 114, the user is told to update Chrome. With a driver for
    // 114 and Chrome 116, the driver is to be replaced. Both numbers must be known, because
    // toInt() would turn an empty string into 0.
    const bool is_chrome_older = are_known && chrome_number.toInt() < driver_number.toInt();
    BrowserFailure failure{
        u"Driver Version Mismatch"_s,
        u"Your ChromeDriver version does not match your installed Chrome browser version."_s, details,
        is_chrome_older ? QList{driver_help::update_chrome()} : driver_help::install_driver(chrome_number, driver)};
    if (are_known)
        failure.message =
            u"Your ChromeDriver is for Chrome %1, but you have Chrome %2."_s.arg(driver_number, chrome_number);
    failure.steps.append(driver_help::resume());
    return failure;
}

BrowserFailure explain_running_browser(const QString& details) {
    return {
        u"Browser Is Already Running"_s,
        u"The automation browser is already open. Please close the Chrome window opened by the app and click 'Run' again."_s,
        details};
}

}  // namespace

BrowserFailure explain_browser_failure(const std::exception& error, const QString& profile_folder,
                                       const QString& driver) {
    const QString details = QString::fromUtf8(error.what());
    const QString text = details.toLower();
    const auto* const failure = dynamic_cast<const webdriver::WebDriverError*>(&error);
    if (failure && failure->code() == u"driver not found") return explain_missing_driver(details, driver);
    if (text.contains(u"user data directory is already in use")) return explain_running_browser(details);
    if (text.contains(u"cannot find chrome binary"))
        return {
            u"Chrome Not Found"_s,
            u"Could not find the Google Chrome browser on your system. Please make sure it is installed in the default location."_s,
            details,
            {driver_help::install_chrome(), driver_help::resume()}};
    // These two words are a loose match, so the exact phrases above are tried first. The profile
    // check below ignores the text and would otherwise hide a version mismatch whenever a Chrome
    // is running with this profile.
    if (text.contains(u"chromedriver") && text.contains(u"version")) return explain_wrong_driver(details, driver);
    if (installed_chrome::is_profile_in_use(profile_folder)) return explain_running_browser(details);
    return {
        u"Browser Error"_s,
        u"Could not start the Chrome browser. Please ensure Chrome is installed and not blocked by antivirus software."_s,
        details};
}
