#pragma once

#include <QString>
#include <QUrl>

#include <functional>

class QDialog;
class QWidget;

/// Parameters of a file dialog.
struct FilePrompt {
    QWidget* parent = nullptr;
    QString title;
    QString start = {};   ///< initial folder or proposed file; empty for Qt's default folder
    QString filter = {};  ///< such as "PNG Files (*.png)"
};

/// Functions that wait for the user or open other programs. Call them instead of Qt's functions, so that tests can
/// replace them. The file dialogs return an empty path if the user cancels or the parent widget is deleted.
struct Desktop {
    std::function<QString(const FilePrompt&)> open_file;
    std::function<QString(const FilePrompt&)> save_file;
    std::function<QString(const FilePrompt&)> choose_folder;
    std::function<bool(const QUrl&)> open_link;
    std::function<int(QDialog&)> run_dialog;  ///< runs a modal dialog and returns its result
};

Desktop& desktop();
