#pragma once

#include "settings/settings_block.h"

class StyledComboBox;

/// Settings block for the default background color of thumbnails.
class ThumbnailColorBlock : public SettingsBlock {
    Q_OBJECT

public:
    explicit ThumbnailColorBlock(QSettings& settings);

    void load() override;

signals:
    void default_changed();  ///< emitted after the user has chosen another color and it has been stored

private:
    void store_choice();

    StyledComboBox* combo_;
};
