#pragma once

#include "automation/browser/browser.h"
#include "catalog/user_catalog.h"
#include "exchange/restore.h"
#include "store/list/card_deck.h"
#include "store/list/card_saver.h"
#include "store/templates/template_store.h"
#include "widgets/import_progress_dialog.h"

#include <QDeadlineTimer>
#include <QObject>
#include <QPointer>
#include <QSettings>

#include <functional>
#include <memory>
#include <stop_token>

/// Exports data to a backup and restores it into the running program. The user can cancel an export at any time, but a
/// restore only until the backup has been unpacked.
///
/// A restore runs through these steps: import_settings(), unpack(), check_cards(), release_cards(),
/// merge_known_submissions() and replace_files(). If no listings are restored, the three steps before replace_files()
/// are skipped.
class BackupActions : public QObject {
    Q_OBJECT

public:
    /// Access to the parts of the program that a backup or restore affects.
    struct Program {
        CardSaver& saver;
        CardDeck& deck;
        TemplateStore& templates;
        UserCatalog& catalog;
        Browser& browser;
        std::function<bool()> is_automation_active;  ///< true while the queue is running, paused or about to start
        std::function<void()> load_cards;            ///< loads all stored cards onto the Uploader page
    };

    BackupActions(QSettings& settings, Program program, QWidget* page);

    void export_settings(const QList<BackupItem>& items);
    void import_settings(const QList<BackupItem>& items);

signals:
    void imported(const QList<BackupItem>& items);  ///< emitted after a restore has replaced the files of `items`

private:
    /// State of one backup or restore. Each job has its own, because a cancelled job may still be waiting for a slow
    /// disk when the next one starts.
    struct Job {
        QList<BackupItem> items;
        QString archive;
        QPointer<ImportProgressDialog> progress_dialog;
        /// Reason why the browser can't start, from Browser::make_unavailable(). The browser can start again once
        /// this pointer is reset. Null if the job doesn't include the browser's profile.
        std::shared_ptr<const QString> browser_unavailability = {};
        std::stop_source stop = {};

        bool is_cancelled() const { return stop.stop_requested(); }
        void show_progress(int done, int total, const QString& text) const;
    };
    using SharedJob = std::shared_ptr<Job>;

    bool check_can_start(const QList<BackupItem>& items, const QString& empty_selection_text, bool is_restore);
    SharedJob start_job(const QList<BackupItem>& items, const QString& archive, const QString& title);
    void close_browser_then(const SharedJob& job, const std::function<void()>& action);
    void save_cards(const SharedJob& job, const QDeadlineTimer& deadline);
    QString save_small_files();
    void pack(const SharedJob& job);
    void report_export_failure(const SharedJob& job, const QString& reason);
    QString overwrite_warning() const;
    void unpack(const SharedJob& job);
    void check_cards(const SharedJob& job, const restore::UnpackedBackup& unpacked);
    void release_cards(const SharedJob& job, const restore::UnpackedBackup& unpacked, const QDeadlineTimer& deadline);
    void merge_known_submissions(const SharedJob& job, const restore::UnpackedBackup& unpacked);
    void replace_files(const SharedJob& job, const restore::UnpackedBackup& unpacked);
    void report_import_failure(const SharedJob& job, const QString& reason);
    void finish(const SharedJob& job, const QString& title, const QString& message, bool is_failure = false);

    QSettings& settings_;
    const Program program_;
    QWidget* const page_;
};
