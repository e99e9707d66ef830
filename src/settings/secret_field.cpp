#include "settings/secret_field.h"

#include "foundation/text.h"
#include "widgets/text_fields.h"

#include <QLabel>

using namespace Qt::StringLiterals;

SecretField::SecretField(const QString& accessible_name, const QString& placeholder, Typing typing)
    : input_(new LineEdit), display_(new QLabel) {
    setFixedSize(280, 32);
    input_->setAccessibleName(accessible_name);
    input_->setPlaceholderText(placeholder);
    if (typing == Typing::Hidden) input_->setEchoMode(QLineEdit::Password);
    display_->setObjectName(u"ApiKeyDisplay"_s);
    display_->setTextFormat(Qt::PlainText);
    addWidget(input_);
    addWidget(display_);
}

void SecretField::fill(const QString& text) {
    input_->setText(text);
    input_->home(false);
}

void SecretField::restore_input(const QString& text) {
    if (!input_->isModified()) fill(text);
}

void SecretField::show_input(bool editing) { setCurrentWidget(editing ? static_cast<QWidget*>(input_) : display_); }

QString SecretField::text() const { return input_->text().remove(u'\r').remove(u'\n'); }

QString SecretField::trim_text() {
    input_->setText(text().trimmed());
    return input_->text();
}

void SecretField::select_rejected_input() {
    // Don't interrupt the user, who may have started to correct the input before the service responded.
    if (input_->isModified()) return;
    input_->selectAll();
    const bool is_typing = qobject_cast<QLineEdit*>(window()->focusWidget());  // possibly in another field
    if (input_->isVisible() && !is_typing) input_->setFocus(Qt::ActiveWindowFocusReason);
}

QString mask_api_key(const QString& key) {
    if (text::length(key) <= 10) return QString(8, QChar(0x2022));
    return text::first(key, 6) + QLatin1StringView("...") + text::last(key, 4);
}
