#pragma once

#include <QString>
#include <QUrl>

#include <functional>

class QDialog;
class QWidget;

/// What a file picker is asked for.
struct FilePrompt {
    QWidget* parent = nullptr;
    QString title;
    QString start = {};   ///< the folder to begin in, or a proposed file; empty: the system's own choice
    QString filter = {};  ///< such as "PNG Files (*.png)"
};

/// Everything that waits for the user or leaves the program. Pages call these functions and never the toolkit's own,
/// so that a test can answer in the user's place. The pickers give an empty path when the user cancels.
struct Desktop {
    std::function<QString(const FilePrompt&)> open_file;
    std::function<QString(const FilePrompt&)> save_file;
    std::function<QString(const FilePrompt&)> choose_folder;
    std::function<bool(const QUrl&)> open_link;
    std::function<int(QDialog&)> run_dialog;  ///< every modal dialog, pickers aside; gives its result
};

/// The functions in use.
Desktop& desktop();
