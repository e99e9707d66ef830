#pragma once

#include <QFrame>

class QPushButton;

/// Title bar of the frameless window: logo, title and three window buttons. A double-click maximizes or restores the
/// window. Other mouse presses beside the buttons are passed to the window, so that the user can move or resize it.
class CustomTitleBar : public QFrame {
    Q_OBJECT

public:
    explicit CustomTitleBar(QWidget& window);

    void toggle_maximize();

protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QPushButton* add_button(const QString& glyph, const QString& name, const QString& object_name);

    QWidget& window_;
    QPushButton* maximize_btn_;
};
