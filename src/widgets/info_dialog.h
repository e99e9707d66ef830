#pragma once

#include "foundation/app_config.h"
#include "widgets/dialog_text.h"

#include <QDialog>

#include <functional>

class QHBoxLayout;
class QPushButton;

/// What an InfoDialog shows beside its title and message.
struct InfoOptions {
    DialogText details = {};
    QString icon_name = QStringLiteral("fa5s.info-circle");
    QString icon_color = AppConfig::PRIMARY_COLOR;
    QString secondary_button_text = {};  ///< empty: only "OK"
    std::function<void()> secondary_button_callback = {};
};

/// The program's message box.
class InfoDialog : public QDialog {
    Q_OBJECT

public:
    InfoDialog(QWidget* parent, const QString& title, const DialogText& message, const InfoOptions& options = {});

    /// Shows a message and waits until it is closed. False when the parent died meanwhile: then the caller, if it is
    /// the parent, must return at once.
    static bool show_message(QWidget* parent, const QString& title, const DialogText& message,
                             const InfoOptions& options = {});

    /// The same for what answers no click, or answers it late: returns at once, and the message comes when it disturbs
    /// nobody who types. Who deletes the dialog takes it back, for it may become untrue.
    static InfoDialog* announce(QWidget* parent, const QString& title, const DialogText& message,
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
