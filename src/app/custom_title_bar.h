#pragma once

#include <QFrame>

class QPushButton;

/// The strip across the top of the frameless window: logo, title and the three window buttons. A double-click maximizes
/// or restores the window; other presses go on to it, and it moves or is resized.
class CustomTitleBar : public QFrame {
    Q_OBJECT

public:
    explicit CustomTitleBar(QWidget& window);

    void toggle_maximize();

protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QPushButton* add_button(const QString& sign, const QString& name, const QString& object_name);

    QWidget& window_;
    QPushButton* maximize_btn_;
};
