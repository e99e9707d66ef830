#pragma once

class QDialog;

/// Dialogs that open by themselves. Whoever types or clicks elsewhere at that moment must not close one unread.
namespace unasked_dialogs {

/// Shows the dialog later and deletes it then. It waits until no other dialog or menu is open and nobody has typed for
/// a second, and takes no key or click in its own first second. One whose parent dies meanwhile never comes.
void show(QDialog* dialog);

}  // namespace unasked_dialogs
