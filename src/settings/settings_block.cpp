#include "settings/settings_block.h"

#include "foundation/icon_cache.h"

#include <QHBoxLayout>
#include <QLabel>

using namespace Qt::StringLiterals;

SettingsBlock::SettingsBlock(QSettings& settings, const Heading& heading, QSize size, int spacing)
    : settings_(settings), rows_(new QVBoxLayout(this)), header_(new QHBoxLayout) {
    setObjectName(u"SectionFrame"_s);
    setAccessibleName(heading.title);
    if (size.width() > 0) setFixedWidth(size.width());
    setMinimumHeight(size.height());
    rows_->setContentsMargins(15, 15, 15, 15);
    rows_->setSpacing(spacing);

    auto* const icon = new QLabel;
    icon->setPixmap(get_cached_icon({heading.icon, heading.icon_color}, QSize(heading.icon_size, heading.icon_size)));
    auto* const title = new QLabel(heading.title);
    title->setObjectName(u"SectionLabel"_s);
    header_->addWidget(icon);
    header_->addWidget(title);
    header_->addStretch();
    rows_->addLayout(header_);
}

QLabel* SettingsBlock::add_description(const QString& text) {
    auto* const description = new QLabel(text);
    description->setObjectName(u"SubtleText"_s);
    description->setWordWrap(true);
    rows_->addWidget(description);
    return description;
}

QLabel* make_caption(const QString& text) {
    auto* const caption = new QLabel(text);
    caption->setObjectName(u"InputLabel"_s);
    return caption;
}
