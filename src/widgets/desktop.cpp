#include "widgets/desktop.h"

#include "widgets/owned_dialog.h"

#include <QDesktopServices>
#include <QFileDialog>
#include <QFileInfo>

namespace {

void set_start_location(QFileDialog& dialog, const QString& start) {
    if (start.isEmpty()) return;
    const QFileInfo location(start);
    if (location.isDir()) {
        dialog.setDirectory(start);
    } else {
        // If the requested folder doesn't exist, the file dialog starts in the nearest parent folder that does. Even
        // the system's documents folder may be missing.
        QString folder = location.path();
        while (!QFileInfo::exists(folder) && folder != QFileInfo(folder).path()) folder = QFileInfo(folder).path();
        dialog.setDirectory(folder);
        // A missing file can't be opened, so the dialog proposes its name only for saving.
        if (location.exists() || dialog.acceptMode() == QFileDialog::AcceptSave) dialog.selectFile(location.fileName());
    }
}

QString choose_path(const FilePrompt& prompt, QFileDialog::FileMode mode, QFileDialog::AcceptMode accept_mode) {
    const OwnedDialog<QFileDialog> dialog(prompt.parent, prompt.title, QString(), prompt.filter);
    dialog->setFileMode(mode);
    dialog->setAcceptMode(accept_mode);
    if (mode == QFileDialog::Directory) dialog->setOption(QFileDialog::ShowDirsOnly);
    set_start_location(*dialog, prompt.start);
    if (dialog->exec() != QDialog::Accepted || !dialog) return {};
    return dialog->selectedFiles().value(0);
}

Desktop system_desktop() {
    return {
        .open_file =
            [](const FilePrompt& prompt) {
                return choose_path(prompt, QFileDialog::ExistingFile, QFileDialog::AcceptOpen);
            },
        .save_file =
            [](const FilePrompt& prompt) { return choose_path(prompt, QFileDialog::AnyFile, QFileDialog::AcceptSave); },
        .choose_folder =
            [](const FilePrompt& prompt) {
                return choose_path(prompt, QFileDialog::Directory, QFileDialog::AcceptOpen);
            },
        .open_link = [](const QUrl& url) { return QDesktopServices::openUrl(url); },
        .run_dialog = [](QDialog& dialog) { return dialog.exec(); },
    };
}

}  // namespace

Desktop& desktop() {
    static Desktop functions = system_desktop();
    return functions;
}
