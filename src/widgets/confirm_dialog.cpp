/*
 * Builds two modal dialogs that ask for a yes or no. The static ask() functions construct a dialog
 * and run it through OwnedDialog; the buttons end it with accept() or reject(). Both constructors
 * put a frame into the dialog, fill the frame's own layout and finish with a style sheet, whose
 * selectors rely on the object names of the widgets.
 */
#include "widgets/confirm_dialog.h"

#include "widgets/button.h"
#include "widgets/dialog_parts.h"
#include "widgets/owned_dialog.h"

#include <QDialogButtonBox>
#include <QFrame>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

void QuestionDialog::showEvent(QShowEvent* event) {
    QDialog::showEvent(event);
    // Qt sets this window attribute itself when a key such as Tab moves the focus. Setting it here
    // has the same effect before a key is pressed.
    setAttribute(Qt::WA_KeyboardFocusChange);
}

// create_frame() gives the dialog its outer layout, so the content needs a second layout on
// main_frame_. The initializer list creates the frame because that layout and the button box both
// use it as their parent.
ConfirmDialog::ConfirmDialog(QWidget* parent, const QString& title, const DialogText& message,
                             const QString& confirm_text, const QString& cancel_text)
    : QuestionDialog(parent), main_frame_(dialog_parts::create_frame(*this)) {
    setWindowTitle(title);
    setModal(true);
    setWindowFlags(windowFlags() | Qt::FramelessWindowHint);

    auto* layout = new QVBoxLayout(main_frame_);
    layout->setContentsMargins(25, 20, 25, 20);
    layout->setSpacing(15);
    layout->addWidget(dialog_parts::create_title(title));
    dialog_parts::add_text(*layout, message, u"MessageLabel"_s, Qt::AlignLeft | Qt::AlignVCenter);
    layout->addWidget(create_buttons(confirm_text, cancel_text));

    apply_styles();
}

bool ConfirmDialog::ask(QWidget* parent, const QString& title, const DialogText& message, const QString& confirm_text,
                        const QString& cancel_text) {
    return OwnedDialog<ConfirmDialog>(parent, title, message, confirm_text, cancel_text).run();
}

// The button box arranges buttons by role in the platform's usual order, so the order of the
// addButton() calls doesn't decide whether Cancel comes first. If no button were the default, the
// box would choose the first one with the accept role when shown.
QDialogButtonBox* ConfirmDialog::create_buttons(const QString& confirm_text, const QString& cancel_text) {
    auto* box = new QDialogButtonBox(main_frame_);
    QPushButton* confirm = make_button({.text = confirm_text, .object_name = u"ConfirmButton"_s});
    QPushButton* cancel = make_button({.text = cancel_text, .object_name = u"CancelButton"_s});
    box->addButton(confirm, QDialogButtonBox::AcceptRole);
    box->addButton(cancel, QDialogButtonBox::RejectRole);
    // The Enter key that opened the dialog must not also confirm the action, which may be impossible to undo.
    cancel->setDefault(true);
    // An auto-default button takes over Enter while it has the focus, so being the default button
    // isn't enough: Cancel needs the initial focus too.
    cancel->setFocus();
    connect(box, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(box, &QDialogButtonBox::rejected, this, &QDialog::reject);
    return box;
}

// A style sheet set on the dialog also applies to its child widgets. A widget whose object name
// changes loses its style without an error.
void ConfirmDialog::apply_styles() {
    setStyleSheet(
        AppConfig::style(uR"(
        #MainFrame { background-color: @DARK_THREE; border: 1px solid @BORDER_COLOR; border-radius: 10px; }
        #TitleLabel { font-family: "@PRIMARY_FONT"; font-size: 14pt; font-weight: bold; color: @TEXT_COLOR; }
        #MessageLabel { font-family: "@PRIMARY_FONT"; font-size: 10pt; color: @SUBTLE_TEXT_COLOR; }
        QPushButton { font-family: "@PRIMARY_FONT"; font-size: 10pt; font-weight: bold; border-radius: 6px;
                      padding: 8px 20px; min-width: 80px; }
        #ConfirmButton { background-color: @DANGER_COLOR; color: #FFFFFF; border: 1px solid @DANGER_COLOR; }
        #ConfirmButton:hover { background-color: #E53935; border-color: #E53935; }
        #CancelButton { background-color: @DARK_FOUR; color: @SUBTLE_TEXT_COLOR; border: 1px solid @BORDER_COLOR; }
        #CancelButton:hover { border-color: @BORDER_HOVER_COLOR; background-color: @ACTION_BUTTON_HOVER_BG; }
    )"));
}

ConfirmDialogde::ConfirmDialogde(QWidget* parent, const QString& title, const DialogText& message,
                                 const QString& confirm_text, const QString& confirm_color)
    : QuestionDialog(parent, Qt::FramelessWindowHint | Qt::Dialog) {
    setWindowTitle(title);
    setModal(true);
    setup_ui(title, message, confirm_text, confirm_color);
}

bool ConfirmDialogde::ask(QWidget* parent, const QString& title, const DialogText& message, const QString& confirm_text,
                          const QString& confirm_color) {
    return OwnedDialog<ConfirmDialogde>(parent, title, message, confirm_text, confirm_color).run();
}

void ConfirmDialogde::setup_ui(const QString& title, const DialogText& message, const QString& confirm_text,
                               const QString& confirm_color) {
    QFrame* frame = dialog_parts::create_frame(*this);
    auto* layout = new QVBoxLayout(frame);
    layout->setContentsMargins(24, 24, 24, 24);
    layout->setSpacing(15);
    layout->addWidget(dialog_parts::create_icon(u"fa5s.exclamation-triangle"_s, AppConfig::PRIMARY_COLOR));
    layout->addWidget(dialog_parts::create_title(title), 0, Qt::AlignCenter);
    dialog_parts::add_text(*layout, message, u"MessageLabel"_s, Qt::AlignCenter);
    layout->addSpacing(10);
    layout->addLayout(create_buttons(confirm_text));
    // Has to follow create_buttons(), which assigns cancel_btn_, and addLayout(), which moves the
    // button into the dialog. setDefault() registers the button with the dialog that contains it.
    cancel_btn_->setDefault(true);

    apply_styles(confirm_color);
}

// Returns a row without a parent; addLayout() in setup_ui() takes ownership of it. Unlike a
// QDialogButtonBox, the row keeps Cancel before the confirm button on any platform.
QHBoxLayout* ConfirmDialogde::create_buttons(const QString& confirm_text) {
    cancel_btn_ = make_button({.text = u"Cancel"_s, .object_name = u"CancelButton"_s});
    confirm_btn_ = make_button({.text = confirm_text, .object_name = u"ConfirmButton"_s});
    connect(cancel_btn_, &QPushButton::clicked, this, &QDialog::reject);
    connect(confirm_btn_, &QPushButton::clicked, this, &QDialog::accept);

    auto* row = new QHBoxLayout;
    row->setSpacing(10);
    row->addWidget(cancel_btn_);
    row->addWidget(confirm_btn_);
    return row;
}

void ConfirmDialogde::apply_styles(const QString& confirm_color) {
    const QString sheet = AppConfig::style(
        uR"(
        #MainFrame { background-color: @DARK_TWO; border: 1px solid @DARK_THREE; border-radius: 12px; }
        #TitleLabel { color: @TEXT_COLOR; font-size: 16pt; font-weight: bold; }
        #MessageLabel { color: @SUBTLE_TEXT_COLOR; font-size: 11pt; }
        QPushButton { padding: 10px 20px; border-radius: 8px; font-size: 11pt; font-weight: bold; border: none; }
        #CancelButton { background-color: @BUTTON_CANCEL_BG; color: @TEXT_COLOR; }
        #CancelButton:hover { background-color: @BUTTON_CANCEL_HOVER; }
        #ConfirmButton { background-color: %1; color: @LIGHT_TWO; }
        #ConfirmButton:hover { background-color: @DANGER_LIGHT; }
    )");
    // The color is inserted after AppConfig::style() has run, so it must be a finished CSS color
    // such as #FF0000, not an @ name. The hover color is fixed and doesn't follow it.
    setStyleSheet(sheet.arg(confirm_color));
}
