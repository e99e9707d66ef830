#pragma once

#include "widgets/desktop.h"

#include <QDialog>
#include <QLabel>
#include <QStringList>

/// Simulated user: while this object exists, it answers all dialogs and file pickers immediately and records their
/// contents.
class FakeUser {
public:
    struct Shown {
        QString title;
        QString message;
        QString details;
    };

    FakeUser() : real_desktop_(desktop()) {
        const auto pick = [this](const FilePrompt& prompt) {
            prompts.append(prompt);
            return chosen_path;
        };
        desktop() = {
            .open_file = pick,
            .save_file = pick,
            .choose_folder = pick,
            .open_link =
                [this](const QUrl& address) {
                    links.append(address);
                    return true;
                },
            .run_dialog =
                [this](QDialog& dialog) {
                    dialogs.append(
                        {dialog.windowTitle(), text_of(dialog, "MessageLabel"), text_of(dialog, "DetailsLabel")});
                    return answer ? answer(dialog) : QDialog::Accepted;
                },
        };
    }
    ~FakeUser() { desktop() = real_desktop_; }
    FakeUser(const FakeUser&) = delete;
    FakeUser& operator=(const FakeUser&) = delete;

    std::function<int(QDialog&)> answer;  ///< returns a dialog's result; accepts all dialogs if not set
    QString chosen_path;                  ///< path selected in file pickers; empty if they are cancelled
    QList<Shown> dialogs;
    QList<FilePrompt> prompts;
    QList<QUrl> links;

private:
    static QString text_of(const QDialog& dialog, const char* label_name) {
        const auto* label = dialog.findChild<QLabel*>(QString::fromLatin1(label_name));
        return label ? label->text().replace(QChar::Nbsp, u' ') : QString();
    }

    Desktop real_desktop_;
};
