#pragma once

#include <QColor>
#include <QPixmap>
#include <QWidget>

/// Bar on which the color fades from transparent on the left to opaque on the right, over a checkerboard.
class AlphaSlider : public QWidget {
    Q_OBJECT

public:
    explicit AlphaSlider(QWidget* parent = nullptr);

    // These functions don't emit alphaChanged().
    void set_color(const QColor& color);
    void set_alpha(double alpha);  ///< 0 to 1

signals:
    void alphaChanged(double alpha);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void handle_mouse_event(const QMouseEvent& event);

    double alpha_ = 1;
    QColor color_{255, 0, 0};
    double slider_x_ = 0;
    QPixmap checkerboard_pixmap_;
};
