#include "settings/skip_fields_block.h"

#include "automation/run/automation_settings.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QSignalBlocker>

using namespace Qt::StringLiterals;

SkipFieldsBlock::SkipFieldsBlock(QSettings& settings)
    : SettingsBlock(settings, {u"fa5s.clipboard-check"_s, u"Skip Fields During Upload"_s}, QSize(500, 150)) {
    add_description(
        u"Choose which sections to skip while editing an existing listing. The uploader will keep the last saved "
        "colors, pricing, or listing text from your previous publish, so double-check those saved settings first."_s);

    auto* const row = new QHBoxLayout;
    row->setSpacing(30);
    row->addStretch();
    row->addWidget(
        create_box(SKIP_UPLOAD_COLORS, u"Colors"_s, u"Skip resyncing product colors during edit-mode uploads."_s));
    row->addWidget(
        create_box(SKIP_UPLOAD_PRICING, u"Pricing"_s, u"Skip updating price fields during edit-mode uploads."_s));
    row->addWidget(create_box(SKIP_UPLOAD_LISTING, u"Listing"_s,
                              u"Skip overwriting listing text fields during edit-mode uploads."_s));
    row->addStretch();
    rows()->addLayout(row);
    rows()->addStretch();
}

QCheckBox* SkipFieldsBlock::create_box(const Setting<bool>& setting, const QString& text, const QString& tooltip) {
    auto* const box = new QCheckBox(text);
    box->setObjectName(u"SecondaryCheckBox"_s);
    box->setToolTip(tooltip);
    box->setCursor(Qt::PointingHandCursor);
    connect(box, &QCheckBox::toggled, this, [this, setting](bool on) {
        setting.write(settings_, on);
        write_settings(settings_);
    });
    boxes_.append({setting, box});
    return box;
}

void SkipFieldsBlock::load() {
    for (const auto& [setting, box] : std::as_const(boxes_)) {
        const QSignalBlocker blocker(box);
        box->setChecked(setting.read(settings_));
    }
}
