#pragma once

#include <QWidget>

/// Container that paints the shadows of its panels. Graphics effects would repaint a whole panel on each key press.
class ShadowedColumn : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent* event) override;
};
