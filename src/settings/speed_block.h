#pragma once

#include "settings/settings_block.h"

#include <QTimer>

class QSlider;

/// Settings block with the slider for the automation's speed.
class SpeedBlock : public SettingsBlock {
    Q_OBJECT

public:
    explicit SpeedBlock(QSettings& settings);

    void load() override;

private:
    void on_automation_speed_changed(int tenths);
    void update_automation_speed_label(double speed);

    QSlider* slider_;
    QLabel* value_label_;
    QTimer sync_timer_;  ///< writes the settings file when the slider has stopped moving
};
