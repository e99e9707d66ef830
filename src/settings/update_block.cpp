#include "settings/update_block.h"

#include "foundation/app_meta.h"
#include "widgets/button.h"
#include "widgets/focus.h"
#include "widgets/plain_tooltip.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

QLayout* labeled_value(const QString& caption, QLabel* value) {
    auto* const column = new QVBoxLayout;
    column->setSpacing(3);
    column->addWidget(make_caption(caption));
    column->addWidget(value);
    return column;
}

}  // namespace

UpdateBlock::UpdateBlock(QSettings& settings, UpdateActions& updates)
    : SettingsBlock(settings, {.icon = u"fa5s.sync-alt"_s, .title = u"Software Updates"_s}, {500, 140}),
      updates_(updates),
      update_status_label_(new QLabel),
      last_check_label_(new QLabel),
      check_updates_btn_(make_button(
          {.text = u"Check for Updates"_s, .icon = u"fa5s.download"_s, .object_name = u"PrimaryButton"_s})) {
    auto* const version = new QLabel(u"v"_s + AppMeta::VERSION);
    version->setObjectName(u"VersionDisplayLabel"_s);
    update_status_label_->setObjectName(u"StatusLabel"_s);
    update_status_label_->setTextFormat(Qt::PlainText);
    last_check_label_->setObjectName(u"SubtleText"_s);

    auto* const facts = new QHBoxLayout;
    facts->setSpacing(20);
    facts->addLayout(labeled_value(u"Current Version:"_s, version));
    facts->addLayout(labeled_value(u"Status:"_s, update_status_label_));
    facts->addStretch();
    auto* const footer = new QHBoxLayout;
    footer->addWidget(last_check_label_);
    footer->addStretch();
    footer->addWidget(check_updates_btn_);
    rows()->addLayout(facts);
    rows()->addLayout(footer);

    connect(check_updates_btn_, &QPushButton::clicked, &updates_, [this] { updates_.check_for_updates(false); });
    connect(&updates_, &UpdateActions::changed, this, &UpdateBlock::load);
    load();
}

void UpdateBlock::load() {
    const UpdateActions::Status& status = updates_.status();
    update_status_label_->setText(status.text);
    update_status_label_->setStyleSheet(status.color.isEmpty() ? QString() : u"color: %1;"_s.arg(status.color));
    set_plain_tooltip(*update_status_label_, status.tooltip);
    last_check_label_->setText(u"Last checked: "_s + (updates_.last_check().isValid()
                                                          ? updates_.last_check().toString(u"HH:mm"_s)
                                                          : u"Never"_s));
    check_updates_btn_->setText(updates_.is_manual_check_running() ? u"Checking..."_s : u"Check for Updates"_s);
    set_enabled(*check_updates_btn_, updates_.can_check());
}
