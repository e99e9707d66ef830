#pragma once

#include "widgets/desktop.h"

#include <QDialog>
#include <QPointer>

#include <utility>

/// A modal dialog that is deleted exactly once. While it is open its parent may die and take it along; a dialog on
/// the stack would then be deleted a second time.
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

    /// Shows the dialog and waits. True when the user accepted and the dialog, and so its parent, still lives.
    bool run() const { return desktop().run_dialog(*dialog_) == QDialog::Accepted && dialog_; }

    explicit operator bool() const { return !dialog_.isNull(); }
    Dialog* operator->() const { return dialog_.data(); }
    Dialog& operator*() const { return *dialog_; }

private:
    QPointer<Dialog> dialog_;
};
