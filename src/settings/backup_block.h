#pragma once

#include "exchange/backup.h"
#include "settings/settings_block.h"

class QPushButton;

/// Settings block with the items to back up or restore, and the Export and Import buttons.
class BackupBlock : public SettingsBlock {
    Q_OBJECT

public:
    explicit BackupBlock(QSettings& settings);

    void load() override {}  ///< does nothing, because the selected items aren't stored

signals:
    void import_requested(const QList<BackupItem>& items);
    void export_requested(const QList<BackupItem>& items);

private:
    QWidget* create_help();
    QWidget* create_items();
    QList<BackupItem> chosen_items() const;

    QList<QPushButton*> item_buttons_;  ///< one button for each of backup_items(), in the same order
};
