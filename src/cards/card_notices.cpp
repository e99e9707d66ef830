#include "cards/card_notices.h"

#include "widgets/info_dialog.h"

#include <QCursor>
#include <QToolTip>
#include <QWidget>

using namespace Qt::StringLiterals;

void card_notices::ask_for_template(QWidget* parent) {
    InfoDialog::show_message(parent, u"Template Required"_s,
                             u"Please select a template or choose 'Custom settings'."_s);
}

void card_notices::tell_edit_mode_cleared(QWidget* parent) {
    QToolTip::showText(QCursor::pos(), u"Edit mode cleared. This listing will be treated as new."_s, parent,
                       parent->rect(), 2000);
}
