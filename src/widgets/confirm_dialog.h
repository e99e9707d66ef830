#pragma once

#include "foundation/app_config.h"
#include "widgets/dialog_text.h"

#include <QDialog>

class QDialogButtonBox;
class QFrame;
class QHBoxLayout;
class QPushButton;

/// Dialog that shows the focus frame from the start. Usually, the frame only appears once the user has moved the focus
/// with the keyboard.
class QuestionDialog : public QDialog {
    Q_OBJECT

public:
    using QDialog::QDialog;

protected:
    void showEvent(QShowEvent* event) override;
};

/// Dialog that asks for confirmation. Enter cancels unless the user has moved the focus to the red confirm button.
class ConfirmDialog : public QuestionDialog {
    Q_OBJECT

public:
    ConfirmDialog(QWidget* parent, const QString& title, const DialogText& message,
                  const QString& confirm_text = QStringLiteral("Confirm"),
                  const QString& cancel_text = QStringLiteral("Cancel"));

    /// Returns true only if the user confirmed and the parent still exists. Member functions of the parent can then
    /// safely continue.
    static bool ask(QWidget* parent, const QString& title, const DialogText& message,
                    const QString& confirm_text = QStringLiteral("Confirm"),
                    const QString& cancel_text = QStringLiteral("Cancel"));

private:
    QDialogButtonBox* create_buttons(const QString& confirm_text, const QString& cancel_text);
    void apply_styles();

    QFrame* main_frame_ = nullptr;
};

/// Dialog that asks for confirmation, with a warning icon and a confirm button of a given color.
class ConfirmDialogde : public QuestionDialog {
    Q_OBJECT

public:
    ConfirmDialogde(QWidget* parent, const QString& title, const DialogText& message,
                    const QString& confirm_text = QStringLiteral("Delete"),
                    const QString& confirm_color = AppConfig::DANGER_COLOR);

    /// Returns true only if the user confirmed and the parent still exists.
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
