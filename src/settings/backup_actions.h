#pragma once

#include "automation/browser.h"
#include "catalog/user_catalog.h"
#include "exchange/restore.h"
#include "store/card_deck.h"
#include "store/card_saver.h"
#include "store/template_store.h"
#include "widgets/import_progress_dialog.h"

#include <QDeadlineTimer>
#include <QObject>
#include <QPointer>
#include <QSettings>

#include <functional>

/// Makes backups, and restores them into the running program.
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
    bool may_begin(const QList<BackupItem>& items, const QString& nothing_chosen, bool replaces);
    void without_browser(const QList<BackupItem>& items, const std::function<void()>& action);
    void save_cards(const std::function<void()>& saved, const QDeadlineTimer& deadline);
    QString save_small_files();
    void pack(const QString& archive, const QList<BackupItem>& items);
    void fail_to_export(const QString& reason);
    QString what_goes() const;
    void unpack(const QString& archive, const QList<BackupItem>& items);
    void exchange(const restore::Unpacked& unpacked);
    void show_progress(const QString& title);
    void finish(const QString& title, const QString& message, bool is_failure = false);

    QSettings& settings_;
    const Program program_;
    QWidget* const page_;
    std::shared_ptr<const QString> browser_refusal_;  ///< while the browser's profile is in use here
    QPointer<ImportProgressDialog> progress_;
};
