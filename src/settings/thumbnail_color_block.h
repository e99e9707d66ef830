#pragma once

#include "settings/settings_block.h"

class StyledComboBox;

/// The background of thumbnails whose card names no colour.
class ThumbnailColorBlock : public SettingsBlock {
    Q_OBJECT

public:
    explicit ThumbnailColorBlock(QSettings& settings);

    void load() override;

signals:
    void default_changed();  ///< by the user; the new colour is stored

private:
    void store_choice();

    StyledComboBox* combo_;
};
