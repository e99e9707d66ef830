#include "settings/preferred_colors_block.h"

#include "catalog/product_data.h"
#include "settings/save_status.h"
#include "widgets/color_grid.h"

#include <QHBoxLayout>
#include <QLabel>

using namespace Qt::StringLiterals;

PreferredColorsBlock::PreferredColorsBlock(QSettings& settings, PreferredColors& preferred)
    : SettingsBlock(settings, {.icon = u"fa5s.palette"_s, .title = u"Customize Color Groups"_s, .icon_size = 20},
                    QSize(0, 0), 15),
      preferred_(preferred),
      light_(create_group(u"Preferred Light Colors"_s)),
      dark_(create_group(u"Preferred Dark Colors"_s)),
      status_(new SaveStatus(u"preferred colors"_s)) {
    rows()->setContentsMargins(20, 30, 20, 30);
    rows()->addWidget(status_);
    for (Group* const group : {&light_, &dark_})
        connect(group->swatches, &ColorGrid::clicked, this,
                [this, group](const QString& color, bool is_chosen) { choose(*group, color, is_chosen); });
}

PreferredColorsBlock::Group PreferredColorsBlock::create_group(const QString& title) {
    const QStringList colors = ProductData::ALL_COLORS().keys();
    auto* const swatches = new ColorGrid(colors, 22, 8);
    auto* const title_label = new QLabel(u"%1 (%2)"_s.arg(title).arg(colors.size()));
    title_label->setObjectName(u"SubSectionLabel"_s);

    auto* const frame = new QFrame;
    frame->setObjectName(u"ColorSubSectionFrame"_s);
    frame->setAccessibleName(title);
    auto* const header = new QHBoxLayout;
    header->addWidget(title_label);
    header->addStretch();
    header->addWidget(swatches->stats_label());
    auto* const column = new QVBoxLayout(frame);
    column->setContentsMargins(15, 10, 15, 15);
    column->setSpacing(10);
    column->addLayout(header);
    column->addWidget(swatches);
    rows()->addWidget(frame);
    return {Selection(colors), swatches};
}

void PreferredColorsBlock::load() {
    preferred_.retry_load();
    light_.colors.choose_only(preferred_.lists().light);
    dark_.colors.choose_only(preferred_.lists().dark);
    for (const Group& group : {light_, dark_}) group.swatches->show_chosen(group.colors.chosen());
    if (preferred_.are_saved()) status_->show_failure({});
}

void PreferredColorsBlock::choose(Group& group, const QString& color, bool is_chosen) {
    const Selection before = group.colors;
    group.colors.set_keeping_one(color, is_chosen);
    if (group.colors != before) {
        preferred_.set({light_.colors.chosen(), dark_.colors.chosen()});
        QString reason;
        if (!preferred_.save(&reason)) status_->show_failure(reason);
    }
    load();
}
