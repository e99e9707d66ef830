/*
 * Builds the instruction texts and links that guide a user through installing or updating Chrome
 * and ChromeDriver. The installation steps are assembled in the order in which the user follows
 * them, and the folder step adapts to what already exists on disk.
 */
#include "automation/browser/driver_help.h"

#include "automation/browser/local_driver.h"
#include "foundation/endpoints.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

const QString ABOUT_CHROME = u"the menu (three dots) > Help > About Google Chrome"_s;

HelpStep compare_versions(const QString& major_version) {
    const QString text =
        u"Check the version under \"Stable\". It must begin with %1, like your version of Chrome. If it is higher, update Chrome first: open %2."_s;
    return {text.arg(major_version, ABOUT_CHROME)};
}

HelpStep download() {
    const QString text =
        u"Under \"Stable\", find the line with \"chromedriver\" and \"%1\". Copy its URL and open it in Chrome to download a ZIP file."_s;
    return {text.arg(local_driver::PLATFORM)};
}

HelpStep put_into_folder(const QString& old_driver) {
    const QString folder = local_driver::folder();
    const QString text =
        u"Open the ZIP file and the folder in it. Drag %1 from there into "_s.arg(local_driver::FILE_NAME);
    // An old driver takes precedence, and the link opens the folder it lies in, so that the new
    // file replaces it instead of landing elsewhere.
    if (!old_driver.isEmpty())
        return {text + u"this folder to replace the old one:"_s, QUrl::fromLocalFile(QFileInfo(old_driver).path())};
    if (QFileInfo(folder).isDir()) return {text + u"this folder:"_s, QUrl::fromLocalFile(folder)};
    // The folder doesn't exist yet, so the link opens its parent. For a path ending in
    // "tools/drivers", the text names "drivers" and the link opens "tools".
    return {text + u"a new folder named \"%1\" that you create here:"_s.arg(QFileInfo(folder).fileName()),
            QUrl::fromLocalFile(QFileInfo(folder).path())};
}

}  // namespace

namespace driver_help {

HelpStep install_chrome() { return {u"Install Google Chrome:"_s, QUrl(endpoints::chrome())}; }

HelpStep update_chrome() {
    return {u"In Chrome, open %1. When the update is finished, click Relaunch."_s.arg(ABOUT_CHROME)};
}

HelpStep resume() { return {u"Then press Resume Automation."_s}; }

QList<HelpStep> install_driver(const QString& major_version, const QString& old_driver) {
    QList<HelpStep> steps{{u"Open Google's download page for ChromeDriver:"_s, QUrl(endpoints::chrome_driver())},
                          download(),
                          put_into_folder(old_driver)};
    // Position 1 puts the comparison after opening the page and before the download.
    if (!major_version.isEmpty()) steps.insert(1, compare_versions(major_version));
    return steps;
}

}  // namespace driver_help
