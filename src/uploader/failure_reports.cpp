#include "uploader/failure_reports.h"

#include "automation/automation_log.h"
#include "widgets/info_dialog.h"

#include <QTimer>

#include <utility>

using namespace Qt::StringLiterals;

void show_message_later(QWidget* page, const QString& title, const QString& message, const QString& details) {
    QTimer::singleShot(0, page, [page, title, message, details] {
        InfoDialog::show_message(page, title, message, {.details = details});
    });
}

void FailureReports::report(const Json& card_number, const RunFailure& failure) {
    const bool lacks_login = failure.kind == FailureKind::LoginMissing;
    const QString title = lacks_login ? u"Amazon Credentials Required"_s : failure.title;
    const QString message =
        lacks_login
            ? u"Amazon credentials are missing.\n\nOpen Settings > Marketplace > Amazon Account Autologin to add your Amazon email and password, then try again."_s
            : failure.text;
    const QString raw = failure.details.isEmpty() ? failure.text : failure.text + u" - "_s + failure.details;
    AutomationLog::log(u"ERROR"_s, u"Automation"_s, message,
                       {{"card_number", card_number}, {"raw_error", json::from_text(raw)}});
    if (failure.kind == FailureKind::Cancelled) return;
    bool& is_shown = lacks_login ? is_login_dialog_shown_ : is_error_dialog_shown_;
    if (!std::exchange(is_shown, true) || failure.pauses_run())
        show_message_later(page_, title, message, failure.details);
}
