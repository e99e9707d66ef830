#pragma once

#include <QFrame>
#include <QList>

class QPushButton;

/// A panel that acts as the push button inside it.
class ClickableFrame : public QFrame {
    Q_OBJECT

public:
    explicit ClickableFrame(QWidget* parent = nullptr);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;  ///< counts as the one click that has been made
};

/// A header whose free area and labels can be clicked, while its buttons and check boxes keep their own clicks.
class ClickableHeaderFrame : public QFrame {
    Q_OBJECT

public:
    using QFrame::QFrame;

signals:
    void clicked();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;  ///< counts as the one click that has been told
};

/// Puts buttons into a row for a clickable frame. Qt shows a disabled button with its parent's cursor: that of this row
/// is the arrow, while the frame has the pointing hand.
QWidget* make_button_row(const QList<QPushButton*>& buttons, int spacing);
