#include "widgets/desktop.h"

#include "widgets/owned_dialog.h"

#include <QDesktopServices>
#include <QFileDialog>
#include <QFileInfo>

namespace {

void begin_at(QFileDialog& dialog, const QString& start) {
    if (start.isEmpty()) return;
    const QFileInfo place(start);
    if (place.isDir()) {
        dialog.setDirectory(start);
    } else {
        // Not everybody has the folder for documents that the system names.
        QString folder = place.path();
        while (!QFileInfo::exists(folder) && folder != QFileInfo(folder).path()) folder = QFileInfo(folder).path();
        dialog.setDirectory(folder);
        // Only a file to be written may be new; otherwise this is a folder or a file that has gone.
        if (place.exists() || dialog.acceptMode() == QFileDialog::AcceptSave) dialog.selectFile(place.fileName());
    }
}

QString pick(const FilePrompt& prompt, QFileDialog::FileMode mode, QFileDialog::AcceptMode purpose) {
    const OwnedDialog<QFileDialog> dialog(prompt.parent, prompt.title, QString(), prompt.filter);
    dialog->setFileMode(mode);
    dialog->setAcceptMode(purpose);
    if (mode == QFileDialog::Directory) dialog->setOption(QFileDialog::ShowDirsOnly);
    begin_at(*dialog, prompt.start);
    if (dialog->exec() != QDialog::Accepted || !dialog) return {};
    return dialog->selectedFiles().value(0);
}

Desktop system_desktop() {
    return {
        .open_file =
            [](const FilePrompt& prompt) { return pick(prompt, QFileDialog::ExistingFile, QFileDialog::AcceptOpen); },
        .save_file =
            [](const FilePrompt& prompt) { return pick(prompt, QFileDialog::AnyFile, QFileDialog::AcceptSave); },
        .choose_folder =
            [](const FilePrompt& prompt) { return pick(prompt, QFileDialog::Directory, QFileDialog::AcceptOpen); },
        .open_link = [](const QUrl& address) { return QDesktopServices::openUrl(address); },
        .run_dialog = [](QDialog& dialog) { return dialog.exec(); },
    };
}

}  // namespace

Desktop& desktop() {
    static Desktop functions = system_desktop();
    return functions;
}
