#pragma once

#include <QColor>
#include <QImage>
#include <QWidget>

/// Rectangle that shows all shades of one hue. Saturation increases to the right, brightness upward.
class ColorWheel : public QWidget {
    Q_OBJECT

public:
    explicit ColorWheel(QWidget* parent = nullptr);

    void set_color(const QColor& color);  ///< doesn't emit colorChanged(); black, white and gray keep the previous hue
    void set_hue(double hue);             ///< 0 to 1; keeps the selected position, whose color may change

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

    QColor color_{255, 0, 0};  ///< last color that was set or emitted
    double hue_ = 0;
    double saturation_ = 1;
    double value_ = 1;
    QPoint selector_pos_;
    QImage gradient_image_;  ///< null if the hue or size has changed since the last paint
};
