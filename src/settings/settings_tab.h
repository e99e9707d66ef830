#pragma once

#include "settings/settings_block.h"

#include <QScrollArea>

#include <functional>

class QVBoxLayout;

/// Scrollable tab of the Settings page. Its blocks are created when it is first opened.
class SettingsTab : public QScrollArea {
    Q_OBJECT

public:
    using Fill = std::function<void(SettingsTab&)>;  ///< function that adds the settings blocks to a tab
    explicit SettingsTab(Fill fill, const QMargins& margins = {0, 15, 0, 15});

    void add(SettingsBlock* block);
    void add(QWidget* control);  ///< adds a control, centered if its width is limited, otherwise as wide as the tab

    void open();
    void load();  ///< updates all blocks to show the stored values

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void fit_blocks();

    Fill fill_;  ///< called when the tab is first opened, to add its settings blocks; empty afterwards
    const QMargins margins_;
    QVBoxLayout* column_ = nullptr;
    QList<SettingsBlock*> blocks_;
};
