/*
 * Deletes the browser profile in stages, so that the window stays responsive. After the user
 * confirms, the button is disabled and the browser is asked to close. deletion_timer_ then
 * triggers remove_profile(), which moves the profile away and has the moved folder deleted in the
 * background. From there, each outcome ends in finish(), which makes the button usable again.
 */
#include "settings/clear_browser_button.h"

#include "automation/browser/browser_profile.h"
#include "foundation/app_config.h"
#include "foundation/background_task.h"
#include "foundation/icon_cache.h"
#include "foundation/task_pools.h"
#include "widgets/confirm_dialog.h"
#include "widgets/focus.h"
#include "widgets/info_dialog.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
// Qt shows a doubled ampersand in button text as a single one; a lone ampersand would mark a
// shortcut key.
constexpr QStringView TEXT = u" Clear Browser Data && Log Out";
const QString IN_USE = u"Browser in Use"_s;
const QString STOP_FIRST = u"Stop the automation before clearing the browser data."_s;
}  // namespace

ClearBrowserButton::ClearBrowserButton(Browser browser)
    : QPushButton(get_cached_icon(u"fa5s.broom"_s, AppConfig::TEXT_COLOR), TEXT.toString()),
      browser_(std::move(browser)) {
    setObjectName(u"SecondaryActionButton"_s);
    setToolTip(u"Deletes saved cookies and session data to force a fresh login."_s);
    setCursor(Qt::PointingHandCursor);
    setFixedWidth(500);
    connect(this, &QPushButton::clicked, this, &ClearBrowserButton::delete_chrome_profile);
    deletion_timer_.setSingleShot(true);
    connect(&deletion_timer_, &QTimer::timeout, this, &ClearBrowserButton::remove_profile);
}

void ClearBrowserButton::delete_chrome_profile() {
    const bool confirmed = ConfirmDialogde::ask(
        this, u"Confirm Clear Browser Data"_s,
        u"Are you sure you want to clear all saved browser data?\n\nThis will log you out from Amazon in the app and "
        "you may need to enter a security code on your next run."_s,
        u"Clear Data"_s, AppConfig::WARNING_COLOR);
    if (!confirmed) return;
    if (browser_.is_in_use()) {
        InfoDialog::show_message(this, IN_USE, STOP_FIRST);
        return;
    }
    // Keeps the user from starting a second deletion while this one is under way.
    set_enabled(*this, false);
    setText(u" Clearing Browser Data..."_s);
    close_browser();
}

// Starts the timer before closing the browser, so that the deletion goes ahead even if the browser
// never reports back.
void ClearBrowserButton::close_browser() {
    deletion_timer_.start(10s);
    // The callback may arrive on another thread, but a QTimer must be started from its own, so the
    // receiver created here carries the reply over.
    browser_.close([this, to = TaskReceiver(this)] {
        to.send([this] {
            // Cuts the remaining wait to zero. If the timer has already fired and isn't running, a
            // late reply does nothing, so it can't trigger a second deletion.
            if (deletion_timer_.isActive()) deletion_timer_.start(0ms);
        });
    });
}

void ClearBrowserButton::remove_profile() {
    if (browser_.is_in_use()) {  // the user may have started a run while the browser was closing
        finish(IN_USE, STOP_FIRST);
        return;
    }
    QString folder;
    try {
        folder = browser_profile::move_away();
    } catch (const TaskFailure& failure) {
        finish(u"Error"_s, u"Could not delete browser data: "_s + failure.error().message);
        return;
    }
    // An empty path means that there was no profile to move.
    if (folder.isEmpty()) {
        finish(u"No Data Found"_s, u"No browser data was found to clear."_s);
        return;
    }
    // The task holds its own copy of the path and doesn't touch the button. Only the second
    // function, which reports the result, uses it.
    run_in_background(
        pools::files(), this, [folder] { browser_profile::remove(folder); },
        [this](const TaskResult<>& removed) {
            if (removed)
                finish(u"Success"_s, u"Browser data has been cleared successfully."_s);
            else
                finish(u"Error"_s, u"Could not delete browser data: "_s + removed.error().message);
        });
}

void ClearBrowserButton::finish(const QString& title, const QString& message) {
    setEnabled(true);
    setText(TEXT.toString());
    InfoDialog::show_deferred(this, title, message);
}
