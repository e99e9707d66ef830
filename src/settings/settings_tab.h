#pragma once

#include "settings/settings_block.h"

#include <QScrollArea>

#include <functional>

class QVBoxLayout;

/// One tab of the Settings page: a column of blocks that scrolls. They are built when the tab is first opened.
class SettingsTab : public QScrollArea {
    Q_OBJECT

public:
    using Fill = std::function<void(SettingsTab&)>;  ///< adds the blocks
    explicit SettingsTab(Fill fill, const QMargins& margins = {0, 15, 0, 15});

    void add(SettingsBlock* block);
    void add(QWidget* control);  ///< in the middle when its width is limited, otherwise as wide as the tab

    void open();
    void load();  ///< shows what is stored

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void fit_blocks();

    Fill fill_;  ///< empty once the tab is built
    const QMargins margins_;
    QVBoxLayout* column_ = nullptr;
    QList<SettingsBlock*> blocks_;
};
