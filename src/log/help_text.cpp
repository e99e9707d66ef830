#include "log/help_text.h"

#include "automation/run/automation_log.h"
#include "foundation/app_config.h"
#include "foundation/endpoints.h"

#include <QClipboard>
#include <QCursor>
#include <QGuiApplication>
#include <QLabel>
#include <QScrollBar>
#include <QToolTip>

using namespace Qt::StringLiterals;

namespace {

QString markup() {
    const QString address = endpoints::support().toHtmlEscaped();
    const QString email_hint =
        address.isEmpty() ? QString()
                          : u", and paste it into an email to us at <a href='copy_email' style='text-decoration:none; "
                            "color:%1;'><b>%2</b></a>"_s.arg(AppConfig::PRIMARY_COLOR, address);
    return u"<b>Need Help? Here's how this page works:</b><br>For each session, a technical log is saved on your "
           "computer to help us solve problems. If you run into an issue, this log is a huge help!<br><br>Just select "
           "the session when the problem occurred, click the <b>Copy</b> button to copy the text%1. After pasting, you "
           "can review and remove any private info (like keywords) right in your email.<br><br><b>Bonus Tip:</b> "
           "Taking a screenshot of the problem and sending it with the log is always a great idea!"_s.arg(email_hint);
}

}  // namespace

HelpText::HelpText() {
    setObjectName(u"HelpText"_s);
    setAccessibleName(u"Help"_s);
    setWidgetResizable(true);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    auto* const label = new QLabel(markup());
    label->setObjectName(u"InfoLabel"_s);
    label->setWordWrap(true);
    label->setTextFormat(Qt::RichText);
    connect(label, &QLabel::linkActivated, this, &HelpText::handle_email_link_activated);
    setWidget(label);
    // The Tab key skips this text while all of it is visible, because the focus is useful only for scrolling.
    setFocusPolicy(Qt::NoFocus);
    connect(verticalScrollBar(), &QScrollBar::rangeChanged, this,
            [this](int, int maximum) { setFocusPolicy(maximum > 0 ? Qt::StrongFocus : Qt::NoFocus); });
}

void HelpText::resizeEvent(QResizeEvent* event) {
    QScrollArea::resizeEvent(event);
    const QRect content = contentsRect();
    setMaximumHeight(widget()->heightForWidth(content.width()) + height() - content.height());
}

void HelpText::handle_email_link_activated(const QString& link) {
    if (link != u"copy_email") return;
    const QString address = endpoints::support();
    QGuiApplication::clipboard()->setText(address);
    QToolTip::showText(QCursor::pos(), u"Email copied!"_s, this, rect(), 2000);
    AutomationLog::log(u"USER"_s, u"InfoLabel"_s, u"User copied support email '%1' to clipboard."_s.arg(address));
}
