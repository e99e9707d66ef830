#pragma once

#include <functional>
#include <map>

class Page;
class QWidget;
struct ProgramParts;

/// Where each page stands, in the page stack and in the sidebar.
enum PageIndex { DASHBOARD_PAGE, UPLOADER_PAGE, TEMPLATES_PAGE, ANALYTICS_PAGE, AUTOMATION_LOG_PAGE, SETTINGS_PAGE };

/// Builds the pages, hands each what it needs and connects what one asks of another.
std::map<PageIndex, Page*> build_pages(QWidget& window, ProgramParts& parts,
                                       const std::function<void(PageIndex)>& show_page);
