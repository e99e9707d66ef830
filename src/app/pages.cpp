#include "app/pages.h"

#include "app/main_window.h"

#include "settings/settings_page.h"

#include "widgets/page.h"

#include <QLabel>
#include <QVBoxLayout>

namespace {

/// Stands where a page will be.
Page* make_placeholder(const QString& title, MainWindow& window) {
    auto* const page = new Page(&window);
    auto* const column = new QVBoxLayout(page);
    column->setContentsMargins(30, 25, 30, 25);
    auto* const heading = new QLabel(title);
    heading->setObjectName(QStringLiteral("PageTitle"));
    column->addWidget(heading);
    column->addStretch();
    return page;
}

/// Without an automation nothing runs, no browser is open and no card shows a colour.
SettingsPage* make_settings_page(MainWindow& window) {
    return new SettingsPage(
        window.settings(),
        {.browser = {.is_in_use = [] { return false; }, .close = [](const std::function<void()>& closed) { closed(); }},
         .refresh_thumbnail_default_color = [] {}},
        &window);
}

}  // namespace

QList<Page*> build_pages(MainWindow& window) {
    Page* const dashboard = make_placeholder(QStringLiteral("Dashboard"), window);
    Page* const uploader = make_placeholder(QStringLiteral("Uploader"), window);
    Page* const templates = make_placeholder(QStringLiteral("Templates"), window);
    Page* const analytics = make_placeholder(QStringLiteral("Analytics"), window);
    Page* const settings = make_settings_page(window);
    Page* const automation_log = make_placeholder(QStringLiteral("Automation Log"), window);
    return {dashboard, uploader, templates, analytics, automation_log, settings};
}
