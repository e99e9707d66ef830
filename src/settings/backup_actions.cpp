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
constexpr auto LONGEST_WAIT = 10s;

/// The last folders lie outside the program's own data, which a backup would bring along.
QSettings last_folders() { return QSettings(u"MORVEDAN"_s, u"Loomwright"_s); }

QString last_folder(const QString& key) {
    const QString folder = last_folders().value(key).toString();
    return !folder.isEmpty() && QFileInfo::exists(folder)
               ? folder
               : QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
}

void remember_folder(const QString& key, const QString& file) {
    last_folders().setValue(key, QDir::toNativeSeparators(QFileInfo(file).path()));
}

bool has(const QList<BackupItem>& items, BackupItem::Kind kind) {
    return std::ranges::find(items, kind, &BackupItem::kind) != items.end();
}

QStringList names_of(const QList<BackupItem>& items) {
    QStringList names;
    for (const BackupItem& item : items) names.append(item.name);
    return names;
}

/// What belongs to this computer, and what has happened since the backup.
void keep_own(QSettings& restored) {
    QSettings present(AppPaths::APP_SETTINGS(), settings_format());
    stored_secrets::keep_own(present, restored);
    keep_submissions(present, restored);
}

}  // namespace

BackupActions::BackupActions(QSettings& settings, Program program, QWidget* page)
    : QObject(page), settings_(settings), program_(std::move(program)), page_(page) {}

// --- Both ways -------------------------------------------------------------------------------------------------------

bool BackupActions::may_begin(const QList<BackupItem>& items, const QString& nothing_chosen, bool replaces) {
    if (items.isEmpty()) {
        InfoDialog::show_message(page_, u"No Files Selected"_s, nothing_chosen);
        return false;
    }
    const bool disturbs = has(items, BackupItem::BrowserProfile) || (replaces && has(items, BackupItem::Cards));
    if (!disturbs || !program_.is_automation_active()) return true;
    InfoDialog::show_message(page_, u"Automation Running"_s, u"Please let the queue finish or cancel it first."_s);
    return false;
}

/// Its profile is whole only when the browser has ended; and none may start before the action has.
void BackupActions::without_browser(const SharedJob& job, const std::function<void()>& action) {
    if (!has(job->items, BackupItem::BrowserProfile)) return action();
    job->browser_refusal =
        program_.browser.refuse_starts(u"A backup is being made or restored. Please try again then."_s);
    program_.browser.close_then([to = TaskReceiver(this), job, action] {
        to.send([job, action] {
            if (!job->is_cancelled()) action();
        });
    });
}

BackupActions::SharedJob BackupActions::begin(const QList<BackupItem>& items, const QString& archive,
                                              const QString& title) {
    auto* const ring = new ImportProgressDialog(page_);
    const SharedJob job(new Job{.items = items, .archive = archive, .ring = ring});
    ring->setAttribute(Qt::WA_DeleteOnClose);
    ring->setWindowModality(Qt::ApplicationModal);
    ring->set_title(title);
    ring->offer_cancel();
    connect(ring, &ImportProgressDialog::cancelled, this, [job, ring] {
        // The disk may need minutes to notice. Nobody waits for it, and what it still reads is of no use.
        job->stop.request_stop();
        job->browser_refusal.reset();
        ring->close();
    });
    ring->show();
    return job;
}

void BackupActions::Job::show_progress(int done, int total, const QString& text) const {
    if (ring) ring->update_progress(done, total, text);
}

void BackupActions::finish(const SharedJob& job, const QString& title, const QString& message, bool is_failure) {
    job->browser_refusal.reset();
    if (job->ring) job->ring->close();
    InfoOptions options;
    if (is_failure) {
        options.icon_name = u"fa5s.times-circle"_s;
        options.icon_color = AppConfig::DANGER_COLOR;
    }
    InfoDialog::announce(page_, title, message, options);
}

// --- Export ----------------------------------------------------------------------------------------------------------

void BackupActions::export_settings(const QList<BackupItem>& items) {
    if (!may_begin(items, u"Please select at least one item to export."_s, false)) return;
    const QString name = u"Loomwright_Backup_%1.zip"_s.arg(clock_time::name_stamp(clock_time::now()));
    const QString path = desktop().save_file({.parent = page_,
                                              .title = u"Export Settings"_s,
                                              .start = QDir(last_folder(LAST_EXPORT)).filePath(name),
                                              .filter = u"ZIP Archives (*.zip)"_s});
    if (path.isEmpty()) return;
    remember_folder(LAST_EXPORT, path);
    const SharedJob job = begin(items, path, u"Exporting..."_s);
    without_browser(job, [this, job] {
        if (has(job->items, BackupItem::Cards))
            save_cards(job, QDeadlineTimer(LONGEST_WAIT));
        else
            pack(job);
    });
}

/// A backup holds the evening's work, not the morning's, and no damage. What a locked store lacks is safe beside it,
/// but a backup would miss it.
void BackupActions::save_cards(const SharedJob& job, const QDeadlineTimer& deadline) {
    const auto on_written = [=, this, alive = QPointer(this)](const QString& problem) {
        if (!alive || job->is_cancelled()) return;
        const bool is_locked = program_.saver.is_locked();
        if (is_locked && !deadline.hasExpired())
            QTimer::singleShot(250ms, this, [=, this] { save_cards(job, deadline); });
        else if (is_locked || !problem.isEmpty())
            fail_to_export(job, u"The latest changes of the listings could not be saved: "_s +
                                    (problem.isEmpty() ? u"Another program is using their file."_s : problem));
        else
            pack(job);
    };
    program_.saver.check([saver = &program_.saver, on_written] { saver->when_written(on_written); });
}

/// Gives why something could not be saved.
QString BackupActions::save_small_files() {
    if (!program_.catalog.prices.save()) return u"The latest prices could not be saved."_s;
    if (!program_.catalog.colors.save()) return u"The latest preferred colors could not be saved."_s;
    if (!program_.templates.save()) return u"The latest changes of the templates could not be saved."_s;
    if (!write_settings(settings_)) return u"The latest changes to the settings could not be saved."_s;
    return {};
}

void BackupActions::fail_to_export(const SharedJob& job, const QString& reason) {
    finish(job, u"Export Failed"_s, u"An error occurred during export: "_s + reason, true);
}

void BackupActions::pack(const SharedJob& job) {
    if (const QString reason = save_small_files(); !reason.isEmpty()) return fail_to_export(job, reason);
    std::shared_ptr<const Backup> backup;
    try {
        backup = std::make_shared<const Backup>(job->items, stored_secrets::keys());
    } catch (const TaskFailure& failure) {
        return fail_to_export(job, failure.error().message);
    }
    job->stop = run_in_background(
        pools::ahead_in(pools::files()), this,
        [backup, archive = job->archive](const TaskControl& control) { backup->write(archive, control); },
        [this, backup, job](const TaskResult<>& result) {
            if (!result && job->is_cancelled()) return;  // else it was complete before
            if (!result) return fail_to_export(job, result.error().message);
            const QString file = QDir::toNativeSeparators(job->archive);
            if (backup->left_out().isEmpty())
                return finish(job, u"Export Successful"_s, u"Settings successfully exported to:\n"_s + file);
            finish(
                job, u"Export Incomplete"_s,
                u"These files are damaged or can't be read, and were left out: %1\n\nThe others were exported to:\n%2"_s
                    .arg(names_of(backup->left_out()).join(u", "_s), file));
        },
        [job](int done, int total) { job->show_progress(done, total, u"Packing..."_s); });
}

// --- Import ----------------------------------------------------------------------------------------------------------

void BackupActions::import_settings(const QList<BackupItem>& items) {
    if (!may_begin(items, u"Please select at least one item to restore."_s, true)) return;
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
        (has(items, BackupItem::Cards) ? what_goes() : QString());
    if (!ConfirmDialog::ask(page_, u"Confirm Import"_s, question)) return;
    const SharedJob job = begin(items, path, u"Importing..."_s);
    without_browser(job, [this, job] { unpack(job); });
}

/// Says how many listings a restore replaces. One line: with another one the dialog would scroll, and this sentence
/// would be out of sight.
QString BackupActions::what_goes() const {
    const qsizetype shown = program_.deck.cards().size();
    const int others = program_.saver.count_others();
    if (shown + others == 0) return {};
    const auto listings = [](qsizetype count) { return count == 1 ? u"listing"_s : u"%1 listings"_s.arg(count); };
    QString replaced =
        shown > 0 ? listings(shown) + u" on the Uploader page"_s : listings(others) + u" from earlier times"_s;
    if (shown > 0 && others > 0) replaced += u" and %1 from earlier times"_s.arg(others);
    return u"\nThe %1 will be replaced by those in the backup."_s.arg(replaced);
}

void BackupActions::unpack(const SharedJob& job) {
    put_back_if_deleted(settings_);  // the own login and keys are read from the file
    job->stop = run_in_background(
        pools::ahead_in(pools::files()), this,
        [archive = job->archive, items = job->items](const TaskControl& control) {
            return restore::unpack(archive, items, keep_own, control);
        },
        [this, job](const TaskResult<restore::Unpacked>& unpacked) {
            if (job->is_cancelled()) return;
            if (job->ring) job->ring->withdraw_cancel();
            if (!unpacked) return fail_to_import(job, unpacked.error().message);
            if (has(unpacked->whole, BackupItem::Cards))
                check_cards(job, *unpacked);
            else
                exchange(job, *unpacked);
        },
        [job](int done, int total) { job->show_progress(done, total, u"Unpacking..."_s); });
}

void BackupActions::fail_to_import(const SharedJob& job, const QString& reason) {
    finish(job, u"Import Failed"_s, u"An error occurred during import: "_s + reason, true);
}

/// What damage has taken from the present store, the list still knows, and writes it anew.
void BackupActions::check_cards(const SharedJob& job, const restore::Unpacked& unpacked) {
    program_.saver.check([=, this, alive = QPointer(this)] {
        if (alive) release_cards(job, unpacked, QDeadlineTimer(LONGEST_WAIT));
    });
}

/// Nobody can read in a store that another program holds what is online already, and the latest of that may wait beside
/// it. Then everything stays as it is.
void BackupActions::release_cards(const SharedJob& job, const restore::Unpacked& unpacked,
                                  const QDeadlineTimer& deadline) {
    program_.saver.release_file([=, this, alive = QPointer(this)](const StoreReport& report) {
        if (!alive) return;
        if (!report.is_locked) return keep_online_facts(job, unpacked);
        program_.saver.reopen();
        if (deadline.hasExpired()) return fail_to_import(job, report.problem);
        QTimer::singleShot(250ms, this, [=, this] { release_cards(job, unpacked, deadline); });
    });
}

void BackupActions::keep_online_facts(const SharedJob& job, const restore::Unpacked& unpacked) {
    run_in_background(
        pools::ahead_in(pools::files()), this,
        [unsaved = program_.saver.unsaved_facts()] { restore::keep_online_facts(unsaved); },
        [this, job, unpacked](const TaskResult<>& result) {
            if (result) return exchange(job, unpacked);
            program_.saver.reopen();
            fail_to_import(job, result.error().message);
        });
}

void BackupActions::exchange(const SharedJob& job, const restore::Unpacked& unpacked) {
    const bool with_cards = has(unpacked.whole, BackupItem::Cards);
    program_.catalog.prices.save();  // nothing may wait that would be written over what comes now
    write_settings(settings_);       // nor be merged into it
    QString problem;
    try {
        restore::exchange();
    } catch (const TaskFailure& failure) {
        problem = failure.error().message;
    }
    write_settings(settings_);
    if (with_cards) {
        if (problem.isEmpty()) program_.deck.let_go();
        program_.saver.reopen();
    }
    run_in_background(pools::files(), this, restore::remove_leftovers, [](const TaskResult<>&) {});
    if (!problem.isEmpty()) return fail_to_import(job, problem);

    if (has(unpacked.whole, BackupItem::BrowserProfile))
        console::print(
            u"[DEBUG] 'Chrome Profile' was imported. The new browser session will be used on the next "
            "automation run."_s);
    emit imported(unpacked.whole);
    QStringList left_out;
    if (!unpacked.damaged.isEmpty())
        left_out.append(u"These items are damaged in the backup, so your present ones stay: "_s +
                        names_of(unpacked.damaged).join(u", "_s));
    if (!unpacked.newer.isEmpty())
        left_out.append(
            u"A newer version of Vantrelle has saved the listings in this backup, so your present ones stay."_s);
    const bool is_complete = left_out.isEmpty();
    QString message = is_complete ? u"The selected settings have been imported and applied."_s
                                  : left_out.join(u"\n\n"_s) + u"\n\nThe others have been imported and applied."_s;
    if (!unpacked.missing.isEmpty())
        message += u" Not found in this backup: "_s + names_of(unpacked.missing).join(u", "_s);
    if (with_cards) QTimer::singleShot(50ms, this, program_.load_cards);
    finish(job, is_complete ? u"Import Successful"_s : u"Import Incomplete"_s, message);
}
