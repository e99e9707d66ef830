#pragma once

#include <QPixmap>
#include <QWidget>

/// Vertical bar of all hues, from 1 at the top to 0 at the bottom. Both ends are red.
class HueSlider : public QWidget {
    Q_OBJECT

public:
    explicit HueSlider(QWidget* parent = nullptr);

    void set_hue(double hue);  ///< 0 to 1; doesn't emit hueChanged()

signals:
    void hueChanged(double hue);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    void handle_mouse_event(const QMouseEvent& event);
    void create_gradient();

    double hue_ = 0;
    double slider_y_ = 0;
    QPixmap gradient_pixmap_;
};
