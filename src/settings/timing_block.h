#pragma once

#include "foundation/settings.h"
#include "settings/settings_block.h"

class NumberBox;

/// Settings block for one timeout, delay or number of retries of the automation.
class TimingBlock : public SettingsBlock {
    Q_OBJECT

public:
    struct Timing {
        Setting<int> setting;
        int minimum;
        int maximum;
        QString icon;
        QString title;
        QString caption;
        QString description;
    };
    TimingBlock(QSettings& settings, const Timing& timing);

    void load() override;
    void store();

signals:
    void changed();  ///< emitted when the user has changed the value, before it is stored

private:
    Setting<int> setting_;
    NumberBox* box_;
};

/// Creates the blocks of all timing settings in display order. Changing one value stores the values of all blocks.
QList<SettingsBlock*> create_timing_blocks(QSettings& settings);
