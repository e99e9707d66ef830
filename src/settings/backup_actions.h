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

/// Makes backups, and restores them into the running program. The user can call a backup off, and a restore until it
/// replaces something.
class BackupActions : public QObject {
    Q_OBJECT

public:
    /// What it asks of the rest of the program.
    struct Program {
        CardSaver& saver;
        CardDeck& deck;
        TemplateStore& templates;
        UserCatalog& catalog;
        Browser& browser;
        std::function<bool()> is_automation_active;  ///< or paused
        std::function<void()> load_cards;            ///< shows the stored ones, whatever the settings say
    };

    BackupActions(QSettings& settings, Program program, QWidget* page);

    void export_settings(const QList<BackupItem>& items);
    void import_settings(const QList<BackupItem>& items);

signals:
    void imported(const QList<BackupItem>& items);  ///< their files are others now

private:
    /// One backup or restore. After a cancelled one, the next may begin while the disk still keeps the first busy.
    struct Job {
        QList<BackupItem> items;
        QString archive;
        QPointer<ImportProgressDialog> ring;
        std::shared_ptr<const QString> browser_refusal = {};  ///< while the browser's profile is in use here
        std::stop_source stop = {};

        bool is_cancelled() const { return stop.stop_requested(); }
        void show_progress(int done, int total, const QString& text) const;
    };
    using SharedJob = std::shared_ptr<Job>;

    bool may_begin(const QList<BackupItem>& items, const QString& nothing_chosen, bool replaces);
    SharedJob begin(const QList<BackupItem>& items, const QString& archive, const QString& title);
    void without_browser(const SharedJob& job, const std::function<void()>& action);
    void save_cards(const SharedJob& job, const QDeadlineTimer& deadline);
    QString save_small_files();
    void pack(const SharedJob& job);
    void fail_to_export(const SharedJob& job, const QString& reason);
    QString what_goes() const;
    void unpack(const SharedJob& job);
    void check_cards(const SharedJob& job, const restore::Unpacked& unpacked);
    void release_cards(const SharedJob& job, const restore::Unpacked& unpacked, const QDeadlineTimer& deadline);
    void keep_online_facts(const SharedJob& job, const restore::Unpacked& unpacked);
    void exchange(const SharedJob& job, const restore::Unpacked& unpacked);
    void fail_to_import(const SharedJob& job, const QString& reason);
    void finish(const SharedJob& job, const QString& title, const QString& message, bool is_failure = false);

    QSettings& settings_;
    const Program program_;
    QWidget* const page_;
};
