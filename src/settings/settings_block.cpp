#include "settings/settings_block.h"

SettingsBlock::SettingsBlock(QSettings& settings, const Heading& heading, QSize size, int spacing)
    : SectionFrame(heading, spacing), settings_(settings) {
    if (size.width() > 0) setFixedWidth(size.width());
    setMinimumHeight(size.height());
}
