#include "settings/thumbnail_color_block.h"

#include "catalog/thumbnail_colors.h"
#include "store/records/store_settings.h"
#include "widgets/color_swatch.h"
#include "widgets/styled_combo_box.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QSignalBlocker>

using namespace Qt::StringLiterals;

ThumbnailColorBlock::ThumbnailColorBlock(QSettings& settings)
    : SettingsBlock(settings, {u"fa5s.image"_s, u"Default Thumbnail Background"_s}, QSize(500, 140)),
      combo_(new StyledComboBox(250)) {
    add_description(
        u"Choose the color applied to new listing thumbnails when no specific background is selected on a card."_s);

    combo_->setObjectName(u"ThumbnailDefaultCombo"_s);
    combo_->setAccessibleName(u"Default Color"_s);
    combo_->addItem(color_swatch(AppConfig::DEFAULT_BG_COLOR), u"Match App Theme"_s);
    for (const auto& [name, css] : ThumbnailColorManager::COLORS()) combo_->addItem(color_swatch(css), name, name);
    connect(combo_, &QComboBox::currentIndexChanged, this, &ThumbnailColorBlock::store_choice);

    auto* const row = new QHBoxLayout;
    row->addWidget(make_caption(u"Default Color"_s));
    row->addWidget(combo_, 1);
    row->addStretch();
    rows()->addLayout(row);
}

void ThumbnailColorBlock::load() {
    const QSignalBlocker blocker(combo_);
    const QString name = default_thumbnail_color(settings_);
    combo_->setCurrentIndex(name.isEmpty() ? 0 : combo_->findData(name));
}

void ThumbnailColorBlock::store_choice() {
    DEFAULT_THUMBNAIL_BG_COLOR.write(settings_, combo_->currentData().toString());
    write_settings(settings_);
    emit default_changed();
}
