#pragma once

#include <QColor>
#include <QString>

/// A colour in degrees and percent.
struct HsvNumbers {
    int hue = 0;
    int saturation = 0;
    int value = 0;

    friend bool operator==(const HsvNumbers&, const HsvNumbers&) = default;
};

/// A colour in percent of the four printing inks.
struct CmykNumbers {
    int cyan = 0;
    int magenta = 0;
    int yellow = 0;
    int black = 0;

    friend bool operator==(const CmykNumbers&, const CmykNumbers&) = default;
};

/// The colour that is being chosen, and the numbers in which it is written. Whole percents cannot tell every colour:
/// worked out anew, many would come back one lower than typed. So a number changes only when the part of the colour
/// that it stands for does, and typed numbers stay.
class ColorState {
public:
    explicit ColorState(const QColor& color);

    const QColor& color() const { return color_; }
    double hue() const { return hue_; }  ///< 0 to 1; black, white and greys keep the one chosen before
    double alpha() const { return alpha_; }
    int alpha_percent() const { return alpha_percent_; }
    const HsvNumbers& hsv() const { return hsv_; }
    const CmykNumbers& cmyk() const { return cmyk_; }
    QString hex() const;  ///< "FF8000", or "FF800080" for a translucent colour

    // What was picked.
    void set_color(const QColor& color);  ///< an invalid one changes nothing
    void set_hue(double hue);             ///< ahead of the colour that has it: a QColor rounds
    void set_alpha(double alpha);

    // What was typed. Only the last three say how opaque the colour is; with the others that stays.
    void set_rgb(int red, int green, int blue);
    void set_hsv(const HsvNumbers& typed);
    void set_cmyk(const CmykNumbers& typed);
    bool set_hex(const QString& typed);  ///< six or eight digits; true when they gave another colour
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
