#pragma once

#include <QMessageBox>

/// Standard message box in the program's theme. A "Yes" button is red, since it confirms an action that cannot be
/// undone.
class CustomMessageBox : public QMessageBox {
    Q_OBJECT

public:
    explicit CustomMessageBox(QWidget* parent = nullptr);

protected:
    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;
};
