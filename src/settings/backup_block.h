#pragma once

#include "exchange/backup.h"
#include "settings/settings_block.h"

class QPushButton;

/// Lets the user choose what a backup or a restore shall hold.
class BackupBlock : public SettingsBlock {
    Q_OBJECT

public:
    explicit BackupBlock(QSettings& settings);

    void load() override {}  ///< the choice is not stored: everything, at each start

signals:
    void import_requested(const QList<BackupItem>& items);
    void export_requested(const QList<BackupItem>& items);

private:
    QWidget* create_help();
    QWidget* create_items();
    QList<BackupItem> chosen_items() const;

    QList<QPushButton*> item_buttons_;  ///< in the items' order
};
