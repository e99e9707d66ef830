#pragma once

#include "foundation/settings.h"
#include "settings/settings_block.h"

class NumberBox;

/// One of the automation's timings.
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
    void changed();  ///< by the user; nothing is stored yet

private:
    Setting<int> setting_;
    NumberBox* box_;
};

/// All seven, top to bottom. A change of one stores them all.
QList<SettingsBlock*> create_timing_blocks(QSettings& settings);
