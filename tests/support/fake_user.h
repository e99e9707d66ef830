#pragma once

#include "widgets/desktop.h"

#include <QDialog>
#include <QLabel>
#include <QStringList>

/// Sits before the screen while it lives: answers every dialog and picker at once, and remembers what they showed.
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

    std::function<int(QDialog&)> answer;  ///< accepts when empty
    QString chosen_path;                  ///< what the pickers give; empty: cancelled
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
