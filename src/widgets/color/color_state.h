#pragma once

#include <QColor>
#include <QString>

/// HSV color: hue in degrees, saturation and value in percent.
struct HsvNumbers {
    int hue = 0;
    int saturation = 0;
    int value = 0;

    friend bool operator==(const HsvNumbers&, const HsvNumbers&) = default;
};

/// CMYK color in percent.
struct CmykNumbers {
    int cyan = 0;
    int magenta = 0;
    int yellow = 0;
    int black = 0;

    friend bool operator==(const CmykNumbers&, const CmykNumbers&) = default;
};

/// Selected color, with the numbers shown in the color dialog's fields. An HSV number is recalculated only if its
/// component changes, and the CMYK numbers only if the RGB color does. Otherwise, rounding would lower many typed
/// percentages by one.
class ColorState {
public:
    explicit ColorState(const QColor& color);

    const QColor& color() const { return color_; }
    double hue() const { return hue_; }  ///< 0 to 1; black, white and gray keep the previous hue
    double alpha() const { return alpha_; }
    int alpha_percent() const { return alpha_percent_; }
    const HsvNumbers& hsv() const { return hsv_; }
    const CmykNumbers& cmyk() const { return cmyk_; }
    QString hex() const;  ///< "FF8000", or "FF800080" for a translucent color

    // Setters for colors selected with the mouse.
    void set_color(const QColor& color);  ///< ignores invalid colors
    /// Stores the exact hue, from 0 to 1, which QColor would round. Call set_color() with the new color afterwards.
    void set_hue(double hue);
    void set_alpha(double alpha);

    // Setters for typed numbers. Those for RGB, HSV and CMYK keep the opacity.
    void set_rgb(int red, int green, int blue);
    void set_hsv(const HsvNumbers& typed);
    void set_cmyk(const CmykNumbers& typed);
    bool set_hex(const QString& typed);  ///< six or eight digits; returns whether the color has changed
    void set_alpha_byte(int typed);
    void set_alpha_percent(int typed);

private:
    void set_color_only(QColor color);

    QColor color_;
    double hue_ = 0;
    double alpha_ = 1;
    int alpha_percent_ = 100;
    HsvNumbers hsv_;
    CmykNumbers cmyk_;
};
