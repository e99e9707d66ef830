#pragma once

#include "foundation/app_config.h"
#include "widgets/dialog_text.h"

#include <QDialog>

class QDialogButtonBox;
class QFrame;
class QHBoxLayout;
class QPushButton;

/// Asks before an action that cannot be undone.
class ConfirmDialog : public QDialog {
    Q_OBJECT

public:
    ConfirmDialog(QWidget* parent, const QString& title, const DialogText& message,
                  const QString& confirm_text = QStringLiteral("Confirm"),
                  const QString& cancel_text = QStringLiteral("Cancel"));

    /// True when the user confirmed and the parent still lives: a caller that is the parent may go on.
    static bool ask(QWidget* parent, const QString& title, const DialogText& message,
                    const QString& confirm_text = QStringLiteral("Confirm"),
                    const QString& cancel_text = QStringLiteral("Cancel"));

private:
    QDialogButtonBox* create_buttons(const QString& confirm_text, const QString& cancel_text);
    void apply_styles();

    QFrame* main_frame_ = nullptr;
};

/// The same question for what destroys data, with a warning sign and a confirm button in a colour of its own.
class ConfirmDialogde : public QDialog {
    Q_OBJECT

public:
    ConfirmDialogde(QWidget* parent, const QString& title, const DialogText& message,
                    const QString& confirm_text = QStringLiteral("Delete"),
                    const QString& confirm_color = AppConfig::DANGER_COLOR);

    /// As ConfirmDialog::ask().
    static bool ask(QWidget* parent, const QString& title, const DialogText& message,
                    const QString& confirm_text = QStringLiteral("Delete"),
                    const QString& confirm_color = AppConfig::DANGER_COLOR);

private:
    void setup_ui(const QString& title, const DialogText& message, const QString& confirm_text,
                  const QString& confirm_color);
    QHBoxLayout* create_buttons(const QString& confirm_text);
    void apply_styles(const QString& confirm_color);

    QPushButton* cancel_btn_ = nullptr;
    QPushButton* confirm_btn_ = nullptr;
};
