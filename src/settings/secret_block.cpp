#include "settings/secret_block.h"

#include "foundation/settings.h"
#include "widgets/button.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTimer>

using namespace Qt::StringLiterals;

SecretBlock::SecretBlock(QSettings& settings, const Heading& heading, QSize size, const SaveButton& save_button,
                         StatusLine* status_line)
    : SettingsBlock(settings, heading, size),
      delete_btn_(make_button({.text = u"Delete"_s, .icon = u"fa5s.trash"_s, .object_name = u"DeleteButton"_s})),
      edit_btn_(make_button({.text = u" Edit"_s,
                             .icon = u"fa5s.pencil-alt"_s,
                             .icon_color = AppConfig::TEXT_COLOR,
                             .object_name = u"SecondaryActionButton"_s})),
      save_btn_(make_button({.text = save_button.text, .icon = save_button.icon, .object_name = u"PrimaryButton"_s})),
      status_(status_line),
      fields_layout_(new QGridLayout) {
    fields_layout_->setColumnStretch(2, 1);
    rows()->addLayout(fields_layout_);
    connect(delete_btn_, &QPushButton::clicked, this, [this] { forget_stored(); });
    connect(edit_btn_, &QPushButton::clicked, this, [this] { set_edit_mode(); });
    connect(save_btn_, &QPushButton::clicked, this, [this] { save(); });
}

SecretField* SecretBlock::add_field(const QString& caption, SecretField* field) {
    const int row = int(fields_.size());
    fields_layout_->addWidget(make_caption(caption), row, 0);
    fields_layout_->addWidget(field, row, 1);
    fields_.append(field);
    connect(field->input(), &QLineEdit::returnPressed, this, [this] { save(); });
    return field;
}

void SecretBlock::load() {
    QTimer::singleShot(0, this, [this] { show_stored(); });
}

bool SecretBlock::is_editing() const { return !save_btn_->isHidden(); }

void SecretBlock::show_fields(bool editing) {
    // Keeps the focus in this block. Hiding the focused button would otherwise pass the focus on to the next block,
    // where typing would change other settings.
    const bool keeps_focus = editing != is_editing() && isAncestorOf(window()->focusWidget());
    if (keeps_focus) setFocus();
    for (SecretField* const field : std::as_const(fields_)) field->show_input(editing);
    delete_btn_->setVisible(!editing);
    edit_btn_->setVisible(!editing);
    save_btn_->setVisible(editing);
    if (keeps_focus && editing)
        fields_.first()->input()->setFocus(Qt::TabFocusReason);  // TabFocusReason selects the text
    if (keeps_focus && !editing) edit_btn_->setFocus();
    status_->show_message({});
}

void SecretBlock::show_unreadable(const QString& noun) {
    status_->show_message(u"✗ The stored %1 cannot be read on this computer. Please enter it again."_s.arg(noun));
}

bool SecretBlock::save_and_report(const QString& success, std::chrono::milliseconds time) {
    const bool written = write_settings(settings_);
    status_->show_message(written ? success : u"✗ The settings file could not be written"_s, time);
    return written;
}
