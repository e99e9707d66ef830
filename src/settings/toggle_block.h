#pragma once

#include "foundation/settings.h"
#include "settings/settings_block.h"

#include <functional>

class ToggleSwitch;

/// Settings block with a switch for one option.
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
    struct Accessors {
        std::function<bool(const QSettings&)> is_on;
        std::function<void(QSettings&, bool)> store;
    };

    ToggleBlock(QSettings& settings, const Texts& texts, Accessors accessors);
    ToggleBlock(QSettings& settings, const Texts& texts, const Setting<bool>& setting);

    void load() override;

signals:
    void switched();  ///< emitted after the user has changed the option and it has been stored

private:
    Accessors accessors_;
    ToggleSwitch* toggle_;
};

ToggleBlock* create_auto_save_block(QSettings& settings);
ToggleBlock* create_close_browser_block(QSettings& settings);
ToggleBlock* create_translation_block(QSettings& settings);
ToggleBlock* create_submission_block(QSettings& settings);
ToggleBlock* create_truncate_block(QSettings& settings);
