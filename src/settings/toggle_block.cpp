#include "settings/toggle_block.h"

#include "widgets/toggle_switch.h"

#include <QHBoxLayout>
#include <QLabel>

ToggleBlock::ToggleBlock(QSettings& settings, const Texts& texts, Meaning meaning)
    : SettingsBlock(settings, {texts.icon, texts.title}, QSize(500, 95), 8),
      meaning_(std::move(meaning)),
      toggle_(new ToggleSwitch) {
    toggle_->setCursor(Qt::PointingHandCursor);
    toggle_->setAccessibleName(texts.title);
    connect(toggle_, &ToggleSwitch::toggled, this, [this](bool on) {
        if (on == meaning_.is_on(settings_)) return;  // the switch was set by load(), not by the user
        meaning_.store(settings_, on);
        emit switched();
    });

    header()->addWidget(make_caption(texts.off));
    header()->addWidget(toggle_);
    header()->addWidget(make_caption(texts.on));
    add_description(texts.description);
    rows()->addStretch();
}

ToggleBlock::ToggleBlock(QSettings& settings, const Texts& texts, const Setting<bool>& setting)
    : ToggleBlock(settings, texts,
                  {.is_on = [setting](const QSettings& stored) { return setting.read(stored); },
                   .store =
                       [setting](QSettings& stored, bool on) {
                           setting.write(stored, on);
                           write_settings(stored);
                       }}) {}

/// Shows the stored value. The switch's signals must not be blocked here, because they also move its handle.
void ToggleBlock::load() { toggle_->setChecked(meaning_.is_on(settings_)); }
