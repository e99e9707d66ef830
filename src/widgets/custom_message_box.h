#pragma once

#include <QMessageBox>

/// The standard message box in the program's theme, made for a yes/no question about something that cannot be undone:
/// "Yes" is red. Text, icon and buttons are set, and the answer is read, as with any message box.
class CustomMessageBox : public QMessageBox {
    Q_OBJECT

public:
    explicit CustomMessageBox(QWidget* parent = nullptr);

protected:
    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;
};
