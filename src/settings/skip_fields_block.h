#pragma once

#include "foundation/settings.h"
#include "settings/settings_block.h"

#include <QCheckBox>

#include <utility>

/// What an upload leaves alone when it edits a design.
class SkipFieldsBlock : public SettingsBlock {
    Q_OBJECT

public:
    explicit SkipFieldsBlock(QSettings& settings);

    void load() override;

private:
    QCheckBox* create_box(const Setting<bool>& setting, const QString& text, const QString& tooltip);

    QList<std::pair<Setting<bool>, QCheckBox*>> boxes_;
};
