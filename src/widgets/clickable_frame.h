#pragma once

#include <QFrame>
#include <QList>

class QPushButton;

/// Panel that forwards clicks to the push button inside it.
class ClickableFrame : public QFrame {
    Q_OBJECT

public:
    explicit ClickableFrame(QWidget* parent = nullptr);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;  ///< ignores the second click of a double click
};

/// Header that can be clicked anywhere except on its controls, such as buttons, check boxes and text fields.
class ClickableHeaderFrame : public QFrame {
    Q_OBJECT

public:
    using QFrame::QFrame;

signals:
    void clicked();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;  ///< ignores the second click of a double click
};

/// Creates a row of buttons for a clickable frame. The row has the arrow cursor, which Qt also shows over disabled
/// buttons. Otherwise, they would show the frame's pointing hand.
QWidget* make_button_row(const QList<QPushButton*>& buttons, int spacing);
