#pragma once

#include "settings/settings_block.h"
#include "settings/update_actions.h"

class QPushButton;

/// Settings block with the current version and the result of the last check for updates.
class UpdateBlock : public SettingsBlock {
    Q_OBJECT

public:
    UpdateBlock(QSettings& settings, UpdateActions& updates);

    void load() override;

private:
    UpdateActions& updates_;
    QLabel* const update_status_label_;
    QLabel* const last_check_label_;
    QPushButton* const check_updates_btn_;
};
