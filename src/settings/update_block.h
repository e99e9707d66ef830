#pragma once

#include "settings/settings_block.h"
#include "settings/update_actions.h"

class QPushButton;

/// Says which version this is, and whether there is a newer one.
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
