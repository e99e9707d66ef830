#pragma once

#include <QMessageBox>

/// Qt's message box in the program's theme. The default button has the theme's main color. A "Yes" button is red, to
/// warn the user.
class CustomMessageBox : public QMessageBox {
    Q_OBJECT

public:
    explicit CustomMessageBox(QWidget* parent = nullptr);

protected:
    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;
};
