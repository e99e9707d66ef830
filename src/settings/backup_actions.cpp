#include "settings/backup_actions.h"

#include "automation/run/submission_log.h"
#include "exchange/restore.h"
#include "foundation/app_paths.h"
#include "foundation/clock.h"
#include "foundation/console.h"
#include "foundation/settings.h"
#include "foundation/settings_format.h"
#include "services/stored_secrets.h"
#include "widgets/confirm_dialog.h"
#include "widgets/desktop.h"
#include "widgets/info_dialog.h"

#include <QDir>
#include <QFileInfo>
#include <QStandardPaths>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const QString LAST_EXPORT = u"last_export_dir"_s;
const QString LAST_IMPORT = u"last_import_dir"_s;
constexpr auto LOCK_TIMEOUT = 10s;

/// Returns the settings that store the folders last used for export and import. Kept separate from the program's
/// settings, so that backups don't contain these folders.
QSettings folder_settings() { return QSettings(u"MORVEDAN"_s, u"Loomwright"_s); }

QString last_folder(const QString& key) {
    const QString folder = folder_settings().value(key).toString();
    return !folder.isEmpty() && QFileInfo::exists(folder)
               ? folder
               : QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
}

void remember_folder(const QString& key, const QString& file) {
    folder_settings().setValue(key, QDir::toNativeSeparators(QFileInfo(file).path()));
}

bool has(const QList<BackupItem>& items, BackupItem::Kind kind) {
    return std::ranges::find(items, kind, &BackupItem::kind) != items.end();
}

QStringList names_of(const QList<BackupItem>& items) {
    QStringList names;
    for (const BackupItem& item : items) names.append(item.name);
    return names;
}

/// Keeps data that a restore must not overwrite: copies this computer's login and service keys into the restored
/// settings, and adds the submissions that only this computer's log contains.
void keep_local_data(QSettings& restored) {
    QSettings current(AppPaths::APP_SETTINGS(), settings_format());
    stored_secrets::keep_local_secrets(current, restored);
    merge_submission_log(current, restored);
}

}  // namespace

BackupActions::BackupActions(QSettings& settings, Program program, QWidget* page)
    : QObject(page), settings_(settings), program_(std::move(program)), page_(page) {}

// --- Export and import -----------------------------------------------------------------------------------------------

/// Returns whether the backup or restore can start. If not, tells the user to select an item or to wait for the
/// automation.
bool BackupActions::check_can_start(const QList<BackupItem>& items, const QString& empty_selection_text,
                                    bool is_restore) {
    if (items.isEmpty()) {
        InfoDialog::show_message(page_, u"No Files Selected"_s, empty_selection_text);
        return false;
    }
    const bool affects_automation =
        has(items, BackupItem::BrowserProfile) || (is_restore && has(items, BackupItem::Cards));
    if (!affects_automation || !program_.is_automation_active()) return true;
    InfoDialog::show_message(page_, u"Automation Running"_s,
                             u"Please wait for the queue to finish, or cancel it first."_s);
    return false;
}

/// Runs `action`. If the job includes the browser's profile, first closes the browser, which may still write to the
/// profile, and prevents it from starting. If the job is cancelled before the browser has closed, skips `action`.
void BackupActions::close_browser_then(const SharedJob& job, const std::function<void()>& action) {
    if (!has(job->items, BackupItem::BrowserProfile)) {
        action();
        return;
    }
    job->browser_unavailability = program_.browser.make_unavailable(
        u"A backup is being made or restored. Please try again when it has finished."_s);
    program_.browser.close_then([to = TaskReceiver(this), job, action] {
        to.send([job, action] {
            if (!job->is_cancelled()) action();
        });
    });
}

BackupActions::SharedJob BackupActions::start_job(const QList<BackupItem>& items, const QString& archive,
                                                  const QString& title) {
    auto* const progress_dialog = new ImportProgressDialog(page_);
    const SharedJob job(new Job{.items = items, .archive = archive, .progress_dialog = progress_dialog});
    progress_dialog->setAttribute(Qt::WA_DeleteOnClose);
    progress_dialog->setWindowModality(Qt::ApplicationModal);
    progress_dialog->setTitle(title);
    progress_dialog->enable_cancel();
    connect(progress_dialog, &ImportProgressDialog::cancelled, this, [job, progress_dialog] {
        // Closes the dialog without waiting for the job to stop, which may take minutes on a slow disk.
        job->stop.request_stop();
        job->browser_unavailability.reset();
        progress_dialog->close();
    });
    progress_dialog->show();
    return job;
}

void BackupActions::Job::show_progress(int done, int total, const QString& text) const {
    if (progress_dialog) progress_dialog->update_progress(done, total, text);
}

void BackupActions::finish(const SharedJob& job, const QString& title, const QString& message, bool is_failure) {
    job->browser_unavailability.reset();
    if (job->progress_dialog) job->progress_dialog->close();
    InfoOptions options;
    if (is_failure) {
        options.icon_name = u"fa5s.times-circle"_s;
        options.icon_color = AppConfig::DANGER_COLOR;
    }
    InfoDialog::show_deferred(page_, title, message, options);
}

// --- Export ----------------------------------------------------------------------------------------------------------

void BackupActions::export_settings(const QList<BackupItem>& items) {
    if (!check_can_start(items, u"Please select at least one item to export."_s, false)) return;
    const QString name = u"Loomwright_Backup_%1.zip"_s.arg(clock_time::readable_timestamp(clock_time::now()));
    const QString path = desktop().save_file({.parent = page_,
                                              .title = u"Export Settings"_s,
                                              .start = QDir(last_folder(LAST_EXPORT)).filePath(name),
                                              .filter = u"ZIP Archives (*.zip)"_s});
    if (path.isEmpty()) return;
    remember_folder(LAST_EXPORT, path);
    const SharedJob job = start_job(items, path, u"Exporting..."_s);
    close_browser_then(job, [this, job] {
        if (has(job->items, BackupItem::Cards))
            save_cards(job, QDeadlineTimer(LOCK_TIMEOUT));
        else
            pack(job);
    });
}

/// Checks the card database, writes pending changes to it, then starts packing the backup. Retries while the database
/// is locked. At `deadline`, aborts the export, because the backup would lack these changes.
void BackupActions::save_cards(const SharedJob& job, const QDeadlineTimer& deadline) {
    const auto on_written = [=, this, alive = QPointer(this)](const QString& problem) {
        if (!alive || job->is_cancelled()) return;
        const bool is_locked = program_.saver.is_locked();
        if (is_locked && !deadline.hasExpired())
            QTimer::singleShot(250ms, this, [=, this] { save_cards(job, deadline); });
        else if (is_locked || !problem.isEmpty())
            report_export_failure(job, u"The latest changes to the listings could not be saved: "_s +
                                           (problem.isEmpty() ? u"Another program is using the database."_s : problem));
        else
            pack(job);
    };
    program_.saver.repair_if_damaged([saver = &program_.saver, on_written] { saver->notify_when_written(on_written); });
}

/// Saves prices, colors, templates and settings. Returns an error message, or an empty string if all were saved.
QString BackupActions::save_small_files() {
    if (!program_.catalog.prices.save()) return u"The latest prices could not be saved."_s;
    if (!program_.catalog.colors.save()) return u"The latest preferred colors could not be saved."_s;
    if (!program_.templates.save()) return u"The latest changes to the templates could not be saved."_s;
    if (!write_settings(settings_)) return u"The latest changes to the settings could not be saved."_s;
    return {};
}

void BackupActions::report_export_failure(const SharedJob& job, const QString& reason) {
    finish(job, u"Export Failed"_s, u"An error occurred during export: "_s + reason, true);
}

void BackupActions::pack(const SharedJob& job) {
    if (const QString reason = save_small_files(); !reason.isEmpty()) {
        report_export_failure(job, reason);
        return;
    }
    std::shared_ptr<const Backup> backup;
    try {
        backup = std::make_shared<const Backup>(job->items, stored_secrets::setting_names());
    } catch (const TaskFailure& failure) {
        report_export_failure(job, failure.error().message);
        return;
    }
    job->stop = run_in_background(
        pools::high_priority(pools::files()), this,
        [backup, archive = job->archive](const TaskControl& control) { backup->write(archive, control); },
        [this, backup, job](const TaskResult<>& result) {
            // A cancelled export needs no message. If the export was completed before it could be cancelled, `result`
            // is valid and the success is still reported.
            if (!result && job->is_cancelled()) return;
            if (!result) {
                report_export_failure(job, result.error().message);
                return;
            }
            const QString file = QDir::toNativeSeparators(job->archive);
            if (backup->left_out().isEmpty()) {
                finish(job, u"Export Successful"_s, u"Settings successfully exported to:\n"_s + file);
                return;
            }
            finish(job, u"Export Incomplete"_s,
                   u"These files are damaged or can't be read and were not exported: %1\n\n"
                   "The others were exported to:\n%2"_s.arg(names_of(backup->left_out()).join(u", "_s), file));
        },
        [job](int done, int total) { job->show_progress(done, total, u"Packing..."_s); });
}

// --- Import ----------------------------------------------------------------------------------------------------------

void BackupActions::import_settings(const QList<BackupItem>& items) {
    if (!check_can_start(items, u"Please select at least one item to restore."_s, true)) return;
    const QString path = desktop().open_file({.parent = page_,
                                              .title = u"Import Settings"_s,
                                              .start = last_folder(LAST_IMPORT),
                                              .filter = u"ZIP Archives (*.zip)"_s});
    if (path.isEmpty()) return;
    remember_folder(LAST_IMPORT, path);
    const QString question =
        u"Are you sure you want to restore the following items?\n\n - %1\n\nThis will overwrite your "
        "current data for these items. The application should be restarted after import."_s.arg(
            names_of(items).join(u"\n - "_s)) +
        (has(items, BackupItem::Cards) ? overwrite_warning() : QString());
    if (!ConfirmDialog::ask(page_, u"Confirm Import"_s, question)) return;
    const SharedJob job = start_job(items, path, u"Importing..."_s);
    close_browser_then(job, [this, job] { unpack(job); });
}

/// Returns a warning with the number of listings that a restore replaces, or an empty string if there are none. With
/// more than one line break in the warning, the user might have to scroll down in the dialog to see it.
QString BackupActions::overwrite_warning() const {
    const qsizetype shown = program_.deck.cards().size();
    const int others = program_.saver.count_unlisted();
    if (shown + others == 0) return {};
    const auto listings = [](qsizetype count) { return count == 1 ? u"listing"_s : u"%1 listings"_s.arg(count); };
    QString replaced =
        shown > 0 ? listings(shown) + u" on the Uploader page"_s : listings(others) + u" saved earlier"_s;
    if (shown > 0 && others > 0) replaced += u" and %1 saved earlier"_s.arg(others);
    return u"\nThe %1 will be replaced by those in the backup."_s.arg(replaced);
}

void BackupActions::unpack(const SharedJob& job) {
    // If the settings file was deleted, the settings exist only in memory. Without this call, the login, the API keys
    // and the submission log would be lost when keep_local_data() opens the file.
    restore_if_deleted(settings_);
    job->stop = run_in_background(
        pools::high_priority(pools::files()), this,
        [archive = job->archive, items = job->items](const TaskControl& control) {
            return restore::unpack(archive, items, keep_local_data, control);
        },
        [this, job](const TaskResult<restore::UnpackedBackup>& unpacked) {
            if (job->is_cancelled()) return;
            if (job->progress_dialog) job->progress_dialog->disable_cancel();
            if (!unpacked) {
                report_import_failure(job, unpacked.error().message);
                return;
            }
            if (has(unpacked->intact, BackupItem::Cards))
                check_cards(job, *unpacked);
            else
                replace_files(job, *unpacked);
        },
        [job](int done, int total) { job->show_progress(done, total, u"Unpacking..."_s); });
}

void BackupActions::report_import_failure(const SharedJob& job, const QString& reason) {
    const QString state = restore::is_rollback_pending() ? QString() : u"\n\nYour current data was not changed."_s;
    finish(job, u"Import Failed"_s, u"An error occurred during import: "_s + reason + state, true);
}

/// Checks the card database before merge_known_submissions() reads it. If the database is damaged, it is replaced with
/// a new one, to which the loaded cards are written.
void BackupActions::check_cards(const SharedJob& job, const restore::UnpackedBackup& unpacked) {
    program_.saver.repair_if_damaged([=, this, alive = QPointer(this)] {
        if (alive) release_cards(job, unpacked, QDeadlineTimer(LOCK_TIMEOUT));
    });
}

/// Closes the card database so that the restore can replace it. Retries while another program has the database locked.
/// At `deadline`, aborts the restore, because the records of earlier submissions can't be copied from a locked
/// database.
void BackupActions::release_cards(const SharedJob& job, const restore::UnpackedBackup& unpacked,
                                  const QDeadlineTimer& deadline) {
    program_.saver.release_file([=, this, alive = QPointer(this)](const StoreReport& report) {
        if (!alive) return;
        if (!report.is_locked) {
            merge_known_submissions(job, unpacked);
            return;
        }
        program_.saver.reopen();
        if (deadline.hasExpired()) {
            report_import_failure(job, report.problem);
            return;
        }
        QTimer::singleShot(250ms, this, [=, this] { release_cards(job, unpacked, deadline); });
    });
}

void BackupActions::merge_known_submissions(const SharedJob& job, const restore::UnpackedBackup& unpacked) {
    run_in_background(
        pools::high_priority(pools::files()), this,
        [unsaved = program_.saver.unsaved_submissions()] { restore::merge_known_submissions(unsaved); },
        [this, job, unpacked](const TaskResult<>& result) {
            if (result) {
                replace_files(job, unpacked);
                return;
            }
            program_.saver.reopen();
            report_import_failure(job, result.error().message);
        });
}

void BackupActions::replace_files(const SharedJob& job, const restore::UnpackedBackup& unpacked) {
    const bool with_cards = has(unpacked.intact, BackupItem::Cards);
    // Saves pending prices and settings now, because they could otherwise overwrite the restored files later.
    program_.catalog.prices.save();
    write_settings(settings_);
    QString problem;
    try {
        restore::replace_files();
    } catch (const TaskFailure& failure) {
        problem = failure.error().message;
    }
    write_settings(settings_);
    if (with_cards) {
        if (problem.isEmpty()) program_.deck.unload();
        program_.saver.reopen();
    }
    run_in_background(pools::files(), this, restore::remove_leftovers, [](const TaskResult<>&) {});
    if (!problem.isEmpty()) {
        report_import_failure(job, problem);
        return;
    }

    if (has(unpacked.intact, BackupItem::BrowserProfile))
        console::print(
            u"[DEBUG] 'Chrome Profile' was imported. The new browser session will be used on the next "
            "automation run."_s);
    emit imported(unpacked.intact);
    QStringList skipped;
    if (!unpacked.damaged.isEmpty())
        skipped.append(u"These items are damaged in the backup and were not imported: "_s +
                       names_of(unpacked.damaged).join(u", "_s));
    if (!unpacked.newer.isEmpty())
        skipped.append(
            u"The listings in this backup were saved by a newer version of Vantrelle and were not imported."_s);
    const bool is_complete = skipped.isEmpty();
    QString message = is_complete ? u"The selected settings have been imported and applied."_s
                                  : skipped.join(u"\n\n"_s) + u"\n\nThe others have been imported and applied."_s;
    if (!unpacked.missing.isEmpty())
        message += u" Not found in this backup: "_s + names_of(unpacked.missing).join(u", "_s);
    if (with_cards) QTimer::singleShot(50ms, this, program_.load_cards);
    finish(job, is_complete ? u"Import Successful"_s : u"Import Incomplete"_s, message);
}
