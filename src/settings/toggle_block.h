#pragma once

#include "foundation/settings.h"
#include "settings/settings_block.h"

#include <functional>

class ToggleSwitch;

/// An option that is on or off.
class ToggleBlock : public SettingsBlock {
    Q_OBJECT

public:
    struct Texts {
        QString icon;
        QString title;
        QString off;
        QString on;
        QString description;
    };
    /// What the switch means in the settings.
    struct Meaning {
        std::function<bool(const QSettings&)> is_on;
        std::function<void(QSettings&, bool)> store;
    };

    ToggleBlock(QSettings& settings, const Texts& texts, Meaning meaning);
    ToggleBlock(QSettings& settings, const Texts& texts, const Setting<bool>& setting);

    void load() override;

signals:
    void switched();  ///< and stored

private:
    Meaning meaning_;
    ToggleSwitch* toggle_;
};

ToggleBlock* create_auto_save_block(QSettings& settings);
ToggleBlock* create_close_browser_block(QSettings& settings);
ToggleBlock* create_translation_block(QSettings& settings);
ToggleBlock* create_submission_block(QSettings& settings);
ToggleBlock* create_truncate_block(QSettings& settings);
