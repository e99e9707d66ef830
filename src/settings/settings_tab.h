#pragma once

#include "settings/settings_block.h"

#include <QScrollArea>

/// One tab of the Settings page: a column of blocks that scrolls.
class SettingsTab : public QScrollArea {
    Q_OBJECT

public:
    explicit SettingsTab(const QMargins& margins = {0, 15, 0, 15});

    void add(SettingsBlock* block);
    void add(QWidget* control);

    void load();  ///< shows what is stored

private:
    QVBoxLayout* column_;
    QList<SettingsBlock*> blocks_;
};
