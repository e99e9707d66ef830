/*
 * Draws a checkable button as a round handle on a track. Toggling starts an animation that writes
 * the handle_position property, and each write schedules a repaint.
 */
#pragma once

#include "foundation/app_config.h"

#include <QAbstractButton>
#include <QPropertyAnimation>

/// On/off switch. The track changes its color immediately, then the handle slides over.
class ToggleSwitch : public QAbstractButton {
    Q_OBJECT
    Q_PROPERTY(double handle_position READ handle_position WRITE set_handle_position)

public:
    explicit ToggleSwitch(QWidget* parent = nullptr, const QColor& handle_color = QColor(AppConfig::LIGHT_ONE),
                          const QColor& off_color = QColor(AppConfig::DARK_THREE),
                          const QColor& on_color = QColor(AppConfig::PRIMARY_COLOR));

    double handle_position() const { return handle_position_; }  ///< the handle's left edge in pixels
    void set_handle_position(double position);
    QSize sizeHint() const override { return minimumSizeHint(); }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void on_toggle(bool checked);
    // Half the height less an inset of 3, so 26 / 2 - 3 = 10. The handle's left edge thus rests at
    // 3 when off and at 50 - 20 - 3 = 27 when on.
    double handle_radius() const;

    QColor handle_color_;
    QColor off_color_;
    QColor on_color_;
    double handle_position_ = 0;
    QPropertyAnimation animation_;
};
