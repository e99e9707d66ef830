#include "widgets/info_dialog.h"

#include "widgets/button.h"
#include "widgets/deferred_dialogs.h"
#include "widgets/dialog_parts.h"
#include "widgets/owned_dialog.h"

#include <QFrame>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

InfoDialog::InfoDialog(QWidget* parent, const QString& title, const DialogText& message, const InfoOptions& options)
    : QDialog(parent, Qt::FramelessWindowHint | Qt::Dialog),
      secondary_button_callback_(options.secondary_button_callback) {
    setWindowTitle(title);
    setModal(true);
    setup_ui(title, message, options);
}

bool InfoDialog::show_message(QWidget* parent, const QString& title, const DialogText& message,
                              const InfoOptions& options) {
    const OwnedDialog<InfoDialog> dialog(parent, title, message, options);
    dialog.run();
    return bool(dialog);
}

InfoDialog* InfoDialog::show_deferred(QWidget* parent, const QString& title, const DialogText& message,
                                      const InfoOptions& options) {
    auto* const dialog = new InfoDialog(parent, title, message, options);
    deferred_dialogs::show(dialog);
    return dialog;
}

void InfoDialog::setup_ui(const QString& title, const DialogText& message, const InfoOptions& options) {
    QFrame* frame = dialog_parts::create_frame(*this);
    auto* layout = new QVBoxLayout(frame);
    layout->setContentsMargins(24, 24, 24, 24);
    layout->setSpacing(15);

    layout->addWidget(dialog_parts::create_icon(options.icon_name, options.icon_color));
    layout->addWidget(dialog_parts::create_title(title), 0, Qt::AlignCenter);
    dialog_parts::add_text(*layout, message, u"MessageLabel"_s, Qt::AlignCenter);
    if (!options.details.is_empty())
        dialog_parts::add_text(*layout, options.details, u"DetailsLabel"_s, Qt::AlignCenter);
    layout->addSpacing(10);
    layout->addLayout(create_buttons(options.secondary_button_text));
    ok_btn_->setDefault(true);

    apply_styles();
}

QHBoxLayout* InfoDialog::create_buttons(const QString& secondary_button_text) {
    auto* row = new QHBoxLayout;
    row->setSpacing(10);
    if (!secondary_button_text.isEmpty()) {
        secondary_btn_ = make_button({.text = secondary_button_text, .object_name = u"SecondaryButton"_s});
        connect(secondary_btn_, &QPushButton::clicked, this, &InfoDialog::on_secondary_button_clicked);
        row->addWidget(secondary_btn_);
    }
    row->addStretch();
    ok_btn_ = make_button({.text = u"OK"_s, .object_name = u"OkButton"_s});
    connect(ok_btn_, &QPushButton::clicked, this, &QDialog::accept);
    row->addWidget(ok_btn_);
    return row;
}

void InfoDialog::on_secondary_button_clicked() {
    const QPointer<InfoDialog> self(this);
    if (secondary_button_callback_) secondary_button_callback_();
    if (self) accept();
}

void InfoDialog::apply_styles() {
    setStyleSheet(
        AppConfig::style(uR"(
        #MainFrame { background-color: @DARK_TWO; border: 1px solid @BUTTON_CANCEL_BG; border-radius: 12px;
                     min-width: 350px; }
        #TitleLabel { color: @TEXT_COLOR; font-size: 16pt; font-weight: bold; }
        #MessageLabel { color: @TEXT_COLOR; font-size: 11pt; }
        #DetailsLabel { color: @SUBTLE_TEXT_COLOR; font-size: 10pt; padding-top: 5px;
                        border-top: 1px solid @DARK_THREE; margin-top: 10px; }
        QPushButton { padding: 10px 20px; border-radius: 8px; font-size: 11pt; font-weight: bold; border: none; }
        #SecondaryButton { background-color: @BUTTON_SECONDARY_BG; color: @TEXT_COLOR; }
        #SecondaryButton:hover { background-color: @BUTTON_SECONDARY_HOVER; }
        #OkButton { background-color: @PRIMARY_COLOR; color: @LIGHT_TWO; }
        #OkButton:hover { background-color: @PRIMARY_LIGHT; }
    )"));
}
