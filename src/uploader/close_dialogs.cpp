#include "uploader/close_dialogs.h"

#include "widgets/confirm_dialog.h"
#include "widgets/custom_message_box.h"
#include "widgets/owned_dialog.h"

#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {

QString pending_uploads_text(qsizetype count) {
    return count == 1 ? u"One listing hasn't been uploaded yet."_s
                      : u"%1 listings haven't been uploaded yet."_s.arg(count);
}

}  // namespace

bool close_dialogs::ask_to_stop_uploads(QWidget* window, qsizetype pending_uploads) {
    return ConfirmDialog::ask(window, u"Uploads Not Finished"_s,
                              pending_uploads_text(pending_uploads) + u" Close anyway?"_s, u"Close Anyway"_s);
}

close_dialogs::Choice close_dialogs::ask_to_keep_listings(QWidget* window, qsizetype pending_uploads, int unlisted) {
    const OwnedDialog<CustomMessageBox> box(window);
    box->setText(u"Keep these listings for next time?"_s);
    QString consequences =
        u"If you close without saving, the list will be empty next time. Keeping the listings turns on \"Auto-save Cards on Exit\"."_s;
    if (unlisted == 1)
        consequences += u" One previously saved listing will also reappear."_s;
    else if (unlisted > 1)
        consequences += u" %1 previously saved listings will also reappear."_s.arg(unlisted);
    if (pending_uploads > 0) consequences.prepend(pending_uploads_text(pending_uploads) + u' ');
    box->setInformativeText(consequences);
    QPushButton* const keep = box->addButton(u"Keep Listings"_s, QMessageBox::AcceptRole);
    const QAbstractButton* const discard = box->addButton(u"Close Without Saving"_s, QMessageBox::DestructiveRole);
    QPushButton* const cancel = box->addButton(u"Cancel"_s, QMessageBox::RejectRole);
    box->setDefaultButton(pending_uploads > 0 ? cancel : keep);
    box.run();
    if (box && box->clickedButton() == keep) return Choice::Keep;
    return box && box->clickedButton() == discard ? Choice::Discard : Choice::Cancel;
}
