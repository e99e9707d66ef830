#pragma once

#include <QFrame>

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
