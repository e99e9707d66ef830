/*
 * Lets the user enter, verify, store and delete a DeepL API key, and shows the account's usage
 * once a key is stored. The block switches between an edit mode with the input field and a view
 * mode with the masked key, the usage panel and the refresh button. A new key goes from save()
 * through a check to on_validation_complete(), which stores it. The usage figures belong to
 * DeepLUsage, whose changed() signal makes show_usage() redraw them.
 */
#include "settings/deepl_block.h"

#include "services/key_checks.h"
#include "widgets/button.h"
#include "widgets/focus.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

DeepLBlock::DeepLBlock(QSettings& settings, ServiceKeys& keys, DeepLUsage& usage)
    : KeyBlock(settings, keys, {u"fa5s.language"_s, u"DeepL API Configuration"_s}, QSize(430, 220),
               new StatusLine(u"SubtleText"_s)),
      key_(add_field(u"API Key:"_s, new SecretField(u"DeepL API Key"_s, u"Paste your DeepL API Key here..."_s))),
      usage_(usage),
      usage_panel_(new DeepLUsagePanel),
      refresh_btn_(make_button({.text = u"Refresh"_s,
                                .icon = u"fa5s.sync-alt"_s,
                                .icon_color = AppConfig::TEXT_COLOR,
                                .object_name = u"SecondaryActionButton"_s})) {
    connect(refresh_btn_, &QPushButton::clicked, &usage_, &DeepLUsage::refresh);
    connect(&usage_, &DeepLUsage::changed, this, &DeepLBlock::show_usage);

    auto* const buttons = new QHBoxLayout;
    buttons->addStretch();
    for (QPushButton* const button : {delete_btn_, refresh_btn_, edit_btn_, save_btn_}) buttons->addWidget(button);
    rows()->addWidget(usage_panel_);
    rows()->addStretch();
    rows()->addWidget(status_);  // above the buttons, because there isn't enough space beside them
    rows()->addLayout(buttons);
    show_mode(true);
}

// Shows either the input field or the usage panel with its refresh button, never both.
void DeepLBlock::show_mode(bool editing) {
    show_fields(editing);
    usage_panel_->setVisible(!editing);
    refresh_btn_->setVisible(!editing);
}

// Any state other than Ok leads to edit mode, but only an unreadable key also gets a message; a
// missing one is no error.
void DeepLBlock::show_stored() {
    const SecretState state = keys_.state(ServiceKey::DeepL);
    if (state == SecretState::Ok) {
        set_view_mode();
        return;
    }
    set_edit_mode();
    if (state == SecretState::Unreadable) show_unreadable(u"key"_s);
}

void DeepLBlock::set_view_mode() {
    show_key();
    usage_.refresh();
}

// Kept apart from set_view_mode() so that a key that was just checked can be shown without
// requesting the usage again.
void DeepLBlock::show_key() {
    key_->display()->setText(mask_api_key(keys_.read(ServiceKey::DeepL)));
    show_mode(false);
}

void DeepLBlock::set_edit_mode() {
    key_->fill(keys_.read(ServiceKey::DeepL));
    show_mode(true);
}

void DeepLBlock::save() {
    const QString key = key_->trim_text();
    if (key.isEmpty()) {
        show_input_error(u"API key cannot be empty."_s, key_);
        return;
    }
    // The key is captured by value, so the text that gets stored is the text that was checked,
    // even if the field changes in the meantime.
    check(
        u"Verifying key..."_s, [key] { return key_checks::check_deepl_key(key); },
        [this, key](const TaskResult<UsageData>& usage) { on_validation_complete(key, usage); });
}

// The check returns the account's usage, so a success delivers both the verdict and the first
// figures. On failure, nothing is stored and the user gets the rejected key back for correction.
void DeepLBlock::on_validation_complete(const QString& key, const TaskResult<UsageData>& usage) {
    if (!usage) {
        key_->restore_input(key);
        show_mode(true);
        usage_panel_->show_unavailable();
        show_input_error(usage.error().message, key_);
        return;
    }
    key_->fill(key);
    if (!store_key(ServiceKey::DeepL, key)) return;
    show_key();
    if (save_and_report(u"✓ DeepL Key is valid!"_s, {})) usage_.set_usage(*usage);
}

void DeepLBlock::show_usage() {
    set_enabled(*refresh_btn_, !usage_.is_refreshing());
    // The refresh button above is updated in both modes, but the panel and the status line only in
    // view mode, where a usage message can't overwrite one about the input.
    if (is_editing()) return;
    // DeepL keys of the free plan end in ":fx".
    if (usage_.figures()) usage_panel_->show_usage(*usage_.figures(), keys_.read(ServiceKey::DeepL).endsWith(":fx"_L1));
    // A running refresh takes precedence over an earlier problem, and a problem over the time of
    // the figures. After a failed refresh, older figures can therefore stay visible next to the
    // error.
    if (usage_.is_refreshing())
        status_->show_message(u"Refreshing usage..."_s);
    else if (!usage_.problem().isEmpty())
        status_->show_colored_message(u"Refresh failed: "_s + usage_.problem(), AppConfig::DANGER_COLOR);
    else if (usage_.figures())
        status_->show_message(u"Last updated: "_s + usage_.time_of_figures().toString(u"hh:mm:ss"_s));
}

void DeepLBlock::forget_stored() {
    abandon_check();
    // Must precede set_edit_mode(), which fills the field with whatever key is still stored.
    keys_.forget(ServiceKey::DeepL);
    set_edit_mode();
    usage_.refresh();
    save_and_report(u"✓ API Key deleted"_s, 3s);
}
