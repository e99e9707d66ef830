#include "settings/login_block.h"

#include "foundation/icon_cache.h"
#include "foundation/text.h"
#include "widgets/plain_tooltip.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

bool is_email_address(const QString& text) {
    const qsizetype at = text.lastIndexOf(u'@');
    return at >= 0 && text.indexOf(u'.', at) >= 0;
}

}  // namespace

LoginBlock::LoginBlock(QSettings& settings)
    : SecretBlock(settings,
                  {u"fa5b.amazon"_s, u"Amazon Account Autologin (Secure)"_s, AppConfig::ICON_AMAZON_COLOR, 18},
                  QSize(500, 220), {u"fa5s.shield-alt"_s, u"Save (Encrypted)"_s},
                  new StatusLine(u"StatusLabel"_s, StatusLine::Colors::ByOutcome)),
      stored_(settings),
      email_(add_field(u"Email:"_s,
                       new SecretField(u"Email"_s, u"Enter your Amazon email..."_s, SecretField::Typing::Readable))),
      password_(add_field(u"Password:"_s, new SecretField(u"Password"_s, u"Enter your Amazon password..."_s))) {
    auto* const buttons = new QHBoxLayout;
    buttons->addWidget(edit_btn_);
    buttons->addWidget(save_btn_);
    buttons->addStretch();
    buttons->addWidget(delete_btn_);
    rows()->addLayout(buttons);
    add_security_line();
    rows()->addWidget(status_);
    show_fields(true);
}

void LoginBlock::add_security_line() {
    auto* const lock = new QLabel;
    lock->setPixmap(get_cached_icon({u"fa5s.lock"_s, AppConfig::SUCCESS_COLOR}, QSize(12, 12)));
    auto* const line = new QLabel(
        u"Encrypted and stored on this computer. An expert with access to your files could still decrypt it."_s);
    line->setObjectName(u"SecurityLine"_s);
    line->setWordWrap(true);
    set_plain_tooltip(*line, line->text());
    auto* const row = new QHBoxLayout;
    row->addWidget(lock);
    row->addWidget(line, 1);
    rows()->addLayout(row);
}

void LoginBlock::show_stored() {
    const auto [state, login] = stored_.read();
    if (state == SecretState::Ok) {
        set_view_mode(login.email);
        return;
    }
    edit(login);
    if (state == SecretState::Unreadable) show_unreadable(u"login"_s);
}

void LoginBlock::set_view_mode(const QString& email) {
    email_->display()->setText(text::mask_email(email));
    password_->display()->setText(QString(12, QChar(0x2022)));
    for (const SecretField* const field : {email_, password_}) field->input()->clear();
    show_fields(false);
}

void LoginBlock::set_edit_mode() { edit(stored_.read().login); }

void LoginBlock::edit(const StoredLogin::Login& login) {
    email_->fill(login.email);
    password_->fill(login.password);
    show_fields(true);
}

void LoginBlock::save() {
    const QString email = email_->text().trimmed();
    const QString password = password_->text();  // not trimmed: a password may start or end with spaces
    if (email.isEmpty() || password.isEmpty()) {
        status_->show_message(u"✗ Both email and password are required"_s, 3s);
        return;
    }
    if (!is_email_address(email)) {
        status_->show_message(u"✗ Please enter a valid email address"_s, 3s);
        return;
    }
    try {
        stored_.save(email, password);
    } catch (const std::exception& error) {
        status_->show_message(u"✗ Error saving credentials: "_s + QString::fromUtf8(error.what()), 5s);
        return;
    }
    set_view_mode(email);
    save_and_report(u"✓ Credentials saved securely with encryption"_s, 5s);
}

void LoginBlock::forget_stored() {
    stored_.forget();
    edit({});
    save_and_report(u"✓ Amazon credentials deleted securely"_s, 3s);
}
