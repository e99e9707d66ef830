#pragma once

#include "foundation/app_config.h"
#include "widgets/dialog_text.h"

#include <QDialog>

#include <functional>

class QHBoxLayout;
class QPushButton;

/// Optional contents of an InfoDialog.
struct InfoOptions {
    DialogText details = {};
    QString icon_name = QStringLiteral("fa5s.info-circle");
    QString icon_color = AppConfig::PRIMARY_COLOR;
    QString secondary_button_text = {};  ///< no second button if empty
    std::function<void()> secondary_button_callback = {};
};

/// Message box in the program's theme.
class InfoDialog : public QDialog {
    Q_OBJECT

public:
    InfoDialog(QWidget* parent, const QString& title, const DialogText& message, const InfoOptions& options = {});

    /// Shows a message and waits until it is closed. Returns false if the parent was deleted in the meantime. Member
    /// functions of the parent must then return at once.
    static bool show_message(QWidget* parent, const QString& title, const DialogText& message,
                             const InfoOptions& options = {});

    /// Queues a message and returns immediately. The message opens once no modal dialog or menu is open and the user
    /// has stopped typing. Delete the returned dialog to withdraw the message.
    static InfoDialog* show_deferred(QWidget* parent, const QString& title, const DialogText& message,
                                     const InfoOptions& options = {});

private:
    void setup_ui(const QString& title, const DialogText& message, const InfoOptions& options);
    QHBoxLayout* create_buttons(const QString& secondary_button_text);
    void on_secondary_button_clicked();
    void apply_styles();

    std::function<void()> secondary_button_callback_;
    QPushButton* secondary_btn_ = nullptr;
    QPushButton* ok_btn_ = nullptr;
};
