#pragma once

class QDialog;

/// Dialogs that the program opens on its own. Keys and clicks that were meant for another window must not close them.
namespace deferred_dialogs {

/// Shows the dialog later and deletes it afterwards. It opens once no modal dialog or menu is open and the user hasn't
/// typed for a second, and it ignores keys and clicks during its first second. It never opens if its parent is deleted
/// first.
void show(QDialog* dialog);

}  // namespace deferred_dialogs
