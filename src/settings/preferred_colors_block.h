#pragma once

#include "catalog/preferred_colors.h"
#include "settings/settings_block.h"
#include "store/records/selection.h"

class ColorGrid;
class SaveStatus;

/// Settings block for the colors that the "Light" and "Dark" buttons in the template editor select.
class PreferredColorsBlock : public SettingsBlock {
    Q_OBJECT

public:
    PreferredColorsBlock(QSettings& settings, PreferredColors& preferred);

    void load() override;

private:
    struct Group {
        Selection colors;
        ColorGrid* swatches;
    };

    Group create_group(const QString& title);
    void choose(Group& group, const QString& color, bool is_chosen);

    PreferredColors& preferred_;
    Group light_;
    Group dark_;
    SaveStatus* status_;
};
