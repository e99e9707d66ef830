#pragma once

#include <functional>
#include <map>

class Page;
class QWidget;
struct AppContext;

/// Position of each page in the page stack and in the sidebar.
enum PageIndex { DASHBOARD_PAGE, UPLOADER_PAGE, TEMPLATES_PAGE, ANALYTICS_PAGE, AUTOMATION_LOG_PAGE, SETTINGS_PAGE };

/// Builds the pages. The Dashboard page calls `show_page` to open another page.
std::map<PageIndex, Page*> build_pages(QWidget& window, AppContext& context,
                                       const std::function<void(PageIndex)>& show_page);
