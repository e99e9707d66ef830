#include "widgets/placeholder_page.h"

#include "foundation/app_config.h"
#include "foundation/debug_log.h"

#include <QLabel>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

Page* make_placeholder(const QString& name, const QString& notice) {
    auto* const title = new QLabel(name + u" Unavailable"_s);
    title->setStyleSheet(AppConfig::style(u"color: @DANGER_COLOR; font-size: 20pt; font-weight: bold;"));
    auto* const message = new QLabel(notice);
    message->setStyleSheet(AppConfig::style(u"color: @TEXT_COLOR; font-size: 11pt;"));
    for (QLabel* const label : {title, message}) label->setWordWrap(true);

    auto* const page = new Page;
    auto* const column = new QVBoxLayout(page);
    column->setContentsMargins(40, 40, 40, 40);
    column->setSpacing(12);
    column->addStretch(1);
    column->addWidget(title);
    column->addWidget(message);
    column->addStretch(2);
    return page;
}

}  // namespace

Page* build_page_or_placeholder(const QString& name, const std::function<Page*()>& build, const QString& notice) {
    const QString step = u"Building the %1 page"_s.arg(name);
    log_debug(step);
    try {
        return build();
    } catch (...) {
        log_exception(step);
        log_error(u"Failed to build the %1 page"_s.arg(name), describe_current_exception());
    }
    return make_placeholder(
        name, !notice.isEmpty() ? notice
                                : u"This page failed to load. You can continue using Vantrelle. Please "
                                  "review 'debug_log.txt' for details and contact support if the issue persists."_s);
}
