#include "cards/design_id_row.h"

#include "foundation/app_config.h"
#include "widgets/button.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QToolTip>

using namespace Qt::StringLiterals;

DesignIdRow::DesignIdRow(QWidget* parent)
    : QWidget(parent),
      design_id_input(new SearchLineEdit),
      design_id_apply_btn_(make_button({.icon = u"fa5s.link"_s,
                                        .icon_color = AppConfig::PRIMARY_COLOR,
                                        .object_name = u"SmallIconButton"_s,
                                        .name = u"Apply Design ID"_s})) {
    auto* const label = new QLabel(u"Design ID"_s);
    label->setObjectName(u"SmallLabel"_s);
    design_id_input->setObjectName(u"GlobalLineEdit"_s);
    design_id_input->setAccessibleName(u"Design ID"_s);
    design_id_input->setMinimumWidth(200);
    design_id_input->setMaximumWidth(360);
    design_id_input->setClearButtonEnabled(true);

    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(6);
    row->addWidget(label);
    row->addWidget(design_id_input, 100);  // lets the field use the free space, up to its maximum width
    row->addWidget(design_id_apply_btn_);
    row->addStretch(1);

    connect(design_id_input, &QLineEdit::returnPressed, this, &DesignIdRow::apply_requested);
    connect(design_id_apply_btn_, &QPushButton::clicked, this, &DesignIdRow::apply_requested);
    connect(design_id_input, &SearchLineEdit::focus_lost, this, &DesignIdRow::focus_lost);
    connect(design_id_input, &QLineEdit::textChanged, this, &DesignIdRow::text_changed);
    show_text({}, false);
}

void DesignIdRow::show_text(const QString& text, bool is_linked) {
    // Sets the text only if it is different, because setting it moves the cursor. Doesn't block the field's signals,
    // because the field's clear button depends on them.
    if (design_id_input->text() != text) design_id_input->setText(text);
    const QString hint = is_linked ? u"Design linked. Clear or press Esc to treat as new listing."_s
                                   : u"Paste Design ID to enable edit mode"_s;
    design_id_input->setPlaceholderText(hint);
    design_id_input->setToolTip(hint);
    design_id_apply_btn_->setToolTip(is_linked ? u"Update the Design ID or clear it to switch back to a new listing."_s
                                               : u"Apply the Design ID to switch this card into edit mode"_s);
}

void DesignIdRow::clear_undo_history() { design_id_input->setText(design_id_input->text()); }

void DesignIdRow::focus_apply_button() { design_id_apply_btn_->setFocus(); }

void DesignIdRow::show_feedback(const QString& message) {
    QToolTip::showText(design_id_input->mapToGlobal(QPoint(0, design_id_input->height())), message, design_id_input, {},
                       2000);
}
