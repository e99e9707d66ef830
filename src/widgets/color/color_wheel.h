#pragma once

#include <QColor>
#include <QImage>
#include <QWidget>

/// The square of all colours of one hue: more saturated to the right, brighter to the top.
class ColorWheel : public QWidget {
    Q_OBJECT

public:
    explicit ColorWheel(QWidget* parent = nullptr);

    void set_color(const QColor& color);  ///< reports nothing; black, white and greys leave the hue as it is
    void set_hue(double hue);             ///< 0 to 1; reports the colour that the selected place now has

signals:
    void colorChanged(const QColor& color);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    void handle_mouse_event(const QMouseEvent& event);
    void update_color_from_sv();
    void update_selector_position();

    QColor color_{255, 0, 0};  ///< the last one that was shown or reported
    double hue_ = 0;
    double saturation_ = 1;
    double value_ = 1;
    QPoint selector_pos_;
    QImage gradient_image_;  ///< null until the next paint after a change of hue or size
};
