#include "settings/update_actions.h"

#include "foundation/app_config.h"
#include "foundation/background_task.h"
#include "foundation/clock.h"
#include "settings/update_notification_dialog.h"
#include "widgets/deferred_dialogs.h"

#include <QDateTime>
#include <QTimer>
#include <QWidget>

#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

UpdateActions::UpdateActions(QSettings& settings, QWidget* page)
    : QObject(page),
      settings_(settings),
      page_(page),
      status_{update_check::is_configured() ? u"Checking..."_s : u"Not available in this version"_s} {
    if (update_check::is_configured()) QTimer::singleShot(2s, this, [this] { check_for_updates(true); });
}

bool UpdateActions::can_check() const { return update_check::is_configured() && !is_manual_check_running(); }

void UpdateActions::check_for_updates(bool silent) {
    if (is_checking_ && silent) return;
    is_manual_check_ = !silent;
    if (!silent) status_.text = u"Checking for updates..."_s;
    if (!std::exchange(is_checking_, true))
        run_in_background(
            pools::files(), this, [](const TaskControl& control) { return update_check::find(control.stop); },
            [this](const TaskResult<std::optional<Update>>& result) { finish(result); });
    emit changed();
}

void UpdateActions::finish(const TaskResult<std::optional<Update>>& result) {
    is_checking_ = false;
    if (!result)
        show_result({u"Check failed"_s, AppConfig::DANGER_COLOR, result.error().message});
    else if (*result)
        on_update_available(**result);
    else
        show_result({u"Up to date"_s, AppConfig::SUCCESS_COLOR});
}

void UpdateActions::show_result(const Status& status) {
    status_ = status;
    last_check_ = clock_time::local_now().time();
    settings_.setValue(u"UPDATE_LAST_CHECK"_s, clock_time::local_now().toString());
    emit changed();
}

void UpdateActions::on_update_available(const Update& update) {
    const bool is_skipped = QSettings().value(UPDATE_SKIPPED_VERSION).toString() == update.latest_version;
    if (is_skipped && !is_manual_check_) {
        show_result({u"Update available (v%1 - skipped)"_s.arg(update.latest_version), AppConfig::WARNING_COLOR});
        return;
    }
    show_result({u"Update available!"_s, AppConfig::SUCCESS_COLOR});
    deferred_dialogs::show(new UpdateNotificationDialog(update, page_));
}
