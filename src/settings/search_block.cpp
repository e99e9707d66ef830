#include "settings/search_block.h"

#include "services/key_checks.h"
#include "services/service_settings.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

SearchBlock::SearchBlock(QSettings& settings, ServiceKeys& keys)
    : KeyBlock(settings, keys, {u"fa5s.search"_s, u"Google Custom Search API"_s}, QSize(430, 210), new StatusLine),
      key_(add_field(u"API Key:"_s, new SecretField(u"Search API Key"_s, u"Paste your Search API Key..."_s))),
      engine_(add_field(
          u"Engine ID (cx):"_s,
          new SecretField(u"Search Engine ID"_s, u"Paste your Search Engine ID..."_s, SecretField::Typing::Readable))) {
    add_description(u"Required for automatic niche validation feature."_s);
    add_button_row();
    show_fields(true);
}

void SearchBlock::show_stored() {
    const SecretState state = keys_.state(ServiceKey::Search);
    if (state == SecretState::Ok && !SEARCH_CX_ID.read(settings_).isEmpty()) {
        set_view_mode();
        return;
    }
    set_edit_mode();
    if (state == SecretState::Unreadable) show_unreadable(u"key"_s);
}

void SearchBlock::set_view_mode() {
    key_->display()->setText(mask_api_key(keys_.read(ServiceKey::Search)));
    engine_->display()->setText(mask_api_key(SEARCH_CX_ID.read(settings_)));
    show_fields(false);
}

void SearchBlock::set_edit_mode() {
    key_->fill(keys_.read(ServiceKey::Search));
    engine_->fill(SEARCH_CX_ID.read(settings_));
    show_fields(true);
}

void SearchBlock::save() {
    const QString key = key_->trim_text();
    const QString engine = engine_->trim_text();
    if (key.isEmpty()) {
        show_input_error(u"Search API Key cannot be empty."_s, key_);
        return;
    }
    if (engine.isEmpty()) {
        show_input_error(u"Search Engine ID (cx) cannot be empty."_s, engine_);
        return;
    }
    check(
        u"Verifying..."_s, [key, engine] { key_checks::check_search_key(key, engine); },
        [this, key, engine](const TaskResult<>& result) { on_validation_complete(key, engine, result); });
}

void SearchBlock::on_validation_complete(const QString& key, const QString& engine, const TaskResult<>& result) {
    if (!result) {
        key_->restore_input(key);
        engine_->restore_input(engine);
        show_fields(true);
        show_input_error(result.error().message, result.error().kind == TaskError::BadRequest ? engine_ : key_, 5s);
        return;
    }
    key_->fill(key);
    engine_->fill(engine);
    if (!store_key(ServiceKey::Search, key)) return;
    SEARCH_CX_ID.write(settings_, engine);
    set_view_mode();
    save_and_report(u"✓ Key and Engine ID are valid!"_s, 5s);
}

void SearchBlock::forget_stored() {
    abandon_check();
    keys_.forget(ServiceKey::Search);
    settings_.remove(QString::fromLatin1(SEARCH_CX_ID.key));
    set_edit_mode();
    save_and_report(u"✓ Credentials deleted"_s, 3s);
}
