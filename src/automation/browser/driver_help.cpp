#include "automation/browser/driver_help.h"

#include "automation/browser/local_driver.h"
#include "foundation/endpoints.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

const QString ABOUT_CHROME = u"the menu (three dots) > Help > About Google Chrome"_s;

HelpStep compare_versions(const QString& chrome) {
    const QString text =
        u"Look at the version under \"Stable\". It has to begin with %1, like that of your Chrome. If it is higher, first update Chrome: open %2."_s;
    return {text.arg(chrome, ABOUT_CHROME)};
}

HelpStep download() {
    const QString text =
        u"Under \"Stable\", find the line with \"chromedriver\" and \"%1\". Copy its address and open it in Chrome: you get a ZIP file."_s;
    return {text.arg(local_driver::PLATFORM)};
}

HelpStep put_into_folder(const QString& present) {
    const QString folder = local_driver::folder();
    const QString text =
        u"Open the ZIP file and the folder in it. Drag %1 from there into "_s.arg(local_driver::FILE_NAME);
    if (!present.isEmpty())
        return {text + u"this folder, over the old one:"_s, QUrl::fromLocalFile(QFileInfo(present).path())};
    if (QFileInfo(folder).isDir()) return {text + u"this folder:"_s, QUrl::fromLocalFile(folder)};
    return {text + u"a new folder \"%1\" that you make here:"_s.arg(QFileInfo(folder).fileName()),
            QUrl::fromLocalFile(QFileInfo(folder).path())};
}

}  // namespace

namespace driver_help {

HelpStep install_chrome() { return {u"Install Google Chrome:"_s, QUrl(endpoints::chrome())}; }

HelpStep update_chrome() {
    return {u"In Chrome, open %1. When it has updated itself, click Relaunch."_s.arg(ABOUT_CHROME)};
}

HelpStep resume() { return {u"Then press Resume Automation."_s}; }

QList<HelpStep> get_driver(const QString& chrome, const QString& present) {
    QList<HelpStep> steps{{u"Open the page where Google offers ChromeDriver:"_s, QUrl(endpoints::chrome_driver())},
                          download(),
                          put_into_folder(present)};
    if (!chrome.isEmpty()) steps.insert(1, compare_versions(chrome));
    return steps;
}

}  // namespace driver_help
