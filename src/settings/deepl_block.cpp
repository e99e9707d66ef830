#include "settings/deepl_block.h"

#include "foundation/clock.h"
#include "services/deepl_api_runnable.h"
#include "services/deepl_usage_worker.h"
#include "widgets/focus.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

DeepLBlock::DeepLBlock(QSettings& settings, ServiceKeys& keys)
    : KeyBlock(settings, keys, {u"fa5s.language"_s, u"DeepL API Configuration"_s}, QSize(430, 220),
               new StatusLine(u"SubtleText"_s)),
      key_(add_field(u"API Key:"_s, new SecretField(u"DeepL API Key"_s, u"Paste your DeepL API Key here..."_s))),
      usage_(new DeepLUsagePanel),
      refresh_btn_(
          make_block_button(u"Refresh"_s, u"SecondaryActionButton"_s, u"fa5s.sync-alt"_s, AppConfig::TEXT_COLOR)) {
    connect(refresh_btn_, &QPushButton::clicked, this, &DeepLBlock::refresh_usage);

    auto* const buttons = new QHBoxLayout;
    buttons->addStretch();
    for (QPushButton* const button : {delete_btn_, refresh_btn_, edit_btn_, save_btn_}) buttons->addWidget(button);
    rows()->addWidget(usage_);
    rows()->addStretch();
    rows()->addWidget(status_);  // beside three buttons it would be a narrow column of words
    rows()->addLayout(buttons);
    show_mode(true);
}

void DeepLBlock::show_mode(bool editing) {
    show_fields(editing);
    usage_->setVisible(!editing);
    refresh_btn_->setVisible(!editing);
}

void DeepLBlock::show_stored() {
    const SecretState state = keys_.state(ServiceKey::DeepL);
    if (state == SecretState::Ok) return set_view_mode();
    set_edit_mode();
    if (state == SecretState::Unreadable) say_unreadable(u"key"_s);
}

void DeepLBlock::set_view_mode() {
    show_key();
    refresh_usage();
}

void DeepLBlock::show_key() {
    key_->display()->setText(mask_api_key(keys_.read(ServiceKey::DeepL)));
    show_mode(false);
}

void DeepLBlock::set_edit_mode() {
    key_->fill(keys_.read(ServiceKey::DeepL));
    show_mode(true);
}

void DeepLBlock::save() {
    const QString key = key_->trimmed_text();
    if (key.isEmpty()) return refuse(u"API key cannot be empty."_s, key_);
    check(new DeepLApiRunnable(key), &DeepLApiValidationSignals::validation_finished, u"Verifying key..."_s,
          [this, key](bool valid, const QString& message, const std::optional<UsageData>& usage) {
              on_validation_complete(key, valid, message, usage);
          });
}

void DeepLBlock::on_validation_complete(const QString& key, bool valid, const QString& message,
                                        const std::optional<UsageData>& usage) {
    if (!valid) {
        key_->give_back(key);
        show_mode(true);
        usage_->show_nothing();
        return refuse(message, key_);
    }
    key_->fill(key);
    if (!store_key(ServiceKey::DeepL, key)) return;
    show_key();
    if (!conclude(u"✓ "_s + message, {})) return;
    refresh_usage();
    if (usage) update_usage_display(*usage);
}

void DeepLBlock::refresh_usage() {
    const QString key = keys_.read(ServiceKey::DeepL);
    if (key.isEmpty()) return;
    set_enabled(*refresh_btn_, false);
    status_->say(u"Refreshing usage..."_s);
    if (key == pending_usage_key_) return;

    pending_usage_key_ = key;
    auto* const task = new DeepLUsageWorker(key);
    connect(task->signal_holder.get(), &DeepLUsageSignals::finished, this,
            [this, key](bool, const std::optional<UsageData>& usage, const QString& message) {
                on_usage_refreshed(key, usage, message);
            });
    pools::tasks().start(task);
}

void DeepLBlock::on_usage_refreshed(const QString& key, const std::optional<UsageData>& usage, const QString& message) {
    refresh_btn_->setEnabled(true);
    if (key == pending_usage_key_) pending_usage_key_.clear();
    if (key != keys_.read(ServiceKey::DeepL) || is_editing()) return;
    if (usage)
        update_usage_display(*usage);
    else
        status_->say_in_color(u"Refresh failed: "_s + message, AppConfig::DANGER_COLOR);
}

void DeepLBlock::update_usage_display(const UsageData& usage) {
    usage_->show_usage(usage, keys_.read(ServiceKey::DeepL).endsWith(":fx"_L1));
    status_->say(u"Last updated: "_s + clock_time::local_now().toString(u"hh:mm:ss"_s));
}

void DeepLBlock::forget_stored() {
    abandon_check();
    keys_.forget(ServiceKey::DeepL);
    set_edit_mode();
    conclude(u"✓ API Key deleted"_s, 3s);
}
