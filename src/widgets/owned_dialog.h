#pragma once

#include "widgets/desktop.h"

#include <QDialog>
#include <QPointer>

#include <utility>

/// Owner of a modal dialog on the heap. If the parent widget is deleted while the dialog is open, Qt deletes the dialog
/// as well. A dialog on the stack would then be destroyed twice.
///
///     OwnedDialog<CustomColorDialog> dialog(color, this);
///     if (dialog.run()) use(dialog->get_color());
template <class Dialog>
class OwnedDialog {
public:
    template <class... Arguments>
    explicit OwnedDialog(Arguments&&... arguments) : dialog_(new Dialog(std::forward<Arguments>(arguments)...)) {}
    ~OwnedDialog() { delete dialog_.data(); }
    OwnedDialog(const OwnedDialog&) = delete;
    OwnedDialog& operator=(const OwnedDialog&) = delete;

    /// Shows the dialog and waits. Returns true if the user accepted and the dialog, and thus its parent, still exists.
    bool run() const { return desktop().run_dialog(*dialog_) == QDialog::Accepted && dialog_; }

    explicit operator bool() const { return !dialog_.isNull(); }
    Dialog* operator->() const { return dialog_.data(); }
    Dialog& operator*() const { return *dialog_; }

private:
    QPointer<Dialog> dialog_;
};
