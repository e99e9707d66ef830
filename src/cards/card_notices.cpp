#include "cards/card_notices.h"

#include "store/list/card.h"
#include "widgets/confirm_dialog.h"
#include "widgets/info_dialog.h"

#include <QCursor>
#include <QToolTip>
#include <QWidget>

using namespace Qt::StringLiterals;

namespace {
void show_tip(QWidget* parent, const QString& text) {
    QToolTip::showText(QCursor::pos(), text, parent, parent->rect(), 2000);
}
}  // namespace

void card_notices::show_template_required(QWidget* parent) {
    InfoDialog::show_message(parent, u"Template Required"_s,
                             u"Please select a template or choose 'Custom settings'."_s);
}

bool card_notices::confirm_new_design(QWidget* parent, qsizetype count) {
    const QString question = count == 1
                                 ? u"The next time you run this listing, it will be uploaded as a new design. "
                                   "The existing design stays on the marketplace."_s
                                 : u"The next time you run these %1 listings, they will be uploaded as new designs. "
                                   "The existing designs stay on the marketplace."_s.arg(count);
    return ConfirmDialog::ask(parent, u"Reset Edit Mode?"_s, question, u"Reset"_s);
}

QString card_notices::texts_replaced(int destination) {
    if (destination == Card::ALL_OTHER_LANGUAGES)
        return u"Texts in %1 languages replaced in %2."_s.arg(LANGUAGE_COUNT - 1).arg(u"%1"_s);
    return language_name(destination) + u" texts replaced in %1."_s;
}

void card_notices::show_edit_mode_cleared(QWidget* parent) {
    show_tip(parent, u"Edit mode cleared. This listing will be treated as new."_s);
}

void card_notices::show_nothing_to_copy(QWidget* parent, int language) {
    show_tip(parent, u"Nothing copied: there is no %1 text."_s.arg(language_name(language)));
}
