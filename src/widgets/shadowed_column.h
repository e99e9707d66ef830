#pragma once

#include <QWidget>

/// Paints the shadows of the panels that stand on it. Shadows as effects of the panels would draw a whole panel anew at
/// each key that is typed there.
class ShadowedColumn : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent* event) override;
};
