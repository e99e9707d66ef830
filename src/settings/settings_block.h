#pragma once

#include "widgets/section_frame.h"

#include <QSettings>

/// One panel of the Settings page. It stores what the user changes at once; there is no button to save a tab.
class SettingsBlock : public SectionFrame {
    Q_OBJECT

public:
    /// As wide as the size says, or as its tab when it says nothing. At least as high: a text that needs more room
    /// gets it.
    SettingsBlock(QSettings& settings, const Heading& heading, QSize size = {0, 0}, int spacing = 10);

    /// Shows what is stored. The page calls it whenever the user comes to it.
    virtual void load() = 0;

    /// So much of the tab's column is in view at once.
    virtual void fit(int /*height*/) {}

protected:
    QSettings& settings_;
};
