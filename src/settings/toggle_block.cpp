#include "settings/toggle_block.h"

#include "widgets/toggle_switch.h"

#include <QHBoxLayout>
#include <QLabel>

ToggleBlock::ToggleBlock(QSettings& settings, const Texts& texts, Accessors accessors)
    : SettingsBlock(settings, {texts.icon, texts.title}, QSize(500, 95), 8),
      accessors_(std::move(accessors)),
      toggle_(new ToggleSwitch) {
    toggle_->setCursor(Qt::PointingHandCursor);
    toggle_->setAccessibleName(texts.title);
    connect(toggle_, &ToggleSwitch::toggled, this, [this](bool on) {
        if (on == accessors_.is_on(settings_)) return;  // the switch was set by load(), not by the user
        accessors_.store(settings_, on);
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
void ToggleBlock::load() { toggle_->setChecked(accessors_.is_on(settings_)); }
