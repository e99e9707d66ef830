#pragma once

#include "foundation/settings.h"
#include "settings/settings_block.h"

#include <QCheckBox>

#include <utility>

/// Settings block for choosing the fields that the automation leaves unchanged when it edits an existing design.
class SkipFieldsBlock : public SettingsBlock {
    Q_OBJECT

public:
    explicit SkipFieldsBlock(QSettings& settings);

    void load() override;

private:
    QCheckBox* create_box(const Setting<bool>& setting, const QString& text, const QString& tooltip);

    QList<std::pair<Setting<bool>, QCheckBox*>> boxes_;
};
