#include "settings/key_block.h"

#include "widgets/button.h"
#include "widgets/focus.h"

#include <QHBoxLayout>
#include <QPushButton>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {
const QString SAVE_TEXT = u"Save & Verify"_s;
const QString SAVE_ICON = u"fa5s.check"_s;
}  // namespace

KeyBlock::KeyBlock(QSettings& settings, ServiceKeys& keys, const Heading& heading, QSize size, StatusLine* status_line)
    : SecretBlock(settings, heading, size, {SAVE_ICON, SAVE_TEXT}, status_line), keys_(keys) {}

void KeyBlock::add_button_row() {
    auto* const row = new QHBoxLayout;
    row->addWidget(status_, 1);
    for (QPushButton* const button : {delete_btn_, edit_btn_, save_btn_}) row->addWidget(button, 0, Qt::AlignBottom);
    rows()->addStretch();
    rows()->addLayout(row);
}

void KeyBlock::begin_check(const QString& notice) {
    check_context_ = std::make_unique<QObject>();
    set_enabled(*save_btn_, false);
    save_btn_->setText(u"Verifying..."_s);
    status_->show_message(notice);
}

void KeyBlock::end_check() {
    save_btn_->setEnabled(true);
    set_text_and_icon(*save_btn_, SAVE_TEXT, SAVE_ICON);
}

void KeyBlock::abandon_check() {
    check_context_.reset();
    end_check();
}

void KeyBlock::show_input_error(const QString& message, SecretField* field, std::chrono::milliseconds time) {
    status_->show_message(u"✗ "_s + message, time);
    field->select_rejected_input();
}

bool KeyBlock::store_key(ServiceKey key, const QString& text) {
    try {
        keys_.store(key, text);
        return true;
    } catch (const std::exception& error) {
        status_->show_message(u"✗ The key could not be stored: "_s + QString::fromUtf8(error.what()), 5s);
        return false;
    }
}
