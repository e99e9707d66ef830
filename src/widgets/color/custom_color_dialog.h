#pragma once

#include "widgets/color/color_state.h"

#include <QDialog>

#include <optional>

class AlphaSlider;
class CMYKTab;
class ColorWheel;
class HSVTab;
class HueSlider;
class QDialogButtonBox;
class QFrame;
class QHBoxLayout;
class QTabWidget;
class RGBTab;

/// Lets the user choose a color. Returns std::nullopt if the user cancelled or `parent` was deleted in the meantime. In
/// both cases, don't access `parent` afterwards, since it may no longer exist.
std::optional<QColor> choose_color(QWidget* parent, const QColor& initial);

/// Color dialog with several views of one color: a rectangle and sliders for the mouse, and fields for RGB, HSV, CMYK
/// and hexadecimal numbers. A change in one view updates the ColorState, from which the dialog updates the others.
class CustomColorDialog : public QDialog {
    Q_OBJECT

public:
    explicit CustomColorDialog(const QColor& initial_color = QColor(255, 0, 0), QWidget* parent = nullptr);

    const QColor& get_color() const { return state_.color(); }

private:
    void setup_ui();
    QHBoxLayout* create_top_row();
    QHBoxLayout* create_preview_row();
    QDialogButtonBox* create_buttons();
    void connect_signals();
    void apply_stylesheet();

    void on_hue_changed(double hue);
    void on_alpha_changed(double alpha);
    void on_alpha_input_changed();
    void on_alpha_percent_changed();
    void on_rgb_changed();
    void on_hsv_changed();
    void on_cmyk_changed();
    void on_hex_changed();

    void update_all_from_color();
    void update_alpha_views();

    ColorState state_;
    bool is_updating_inputs_ = false;  ///< true while the dialog updates its fields, whose signals are then ignored
    ColorWheel* color_wheel_ = nullptr;
    HueSlider* hue_slider_ = nullptr;
    AlphaSlider* alpha_slider_ = nullptr;
    QFrame* color_preview_ = nullptr;
    QTabWidget* tabs_ = nullptr;
    RGBTab* rgb_tab_ = nullptr;
    HSVTab* hsv_tab_ = nullptr;
    CMYKTab* cmyk_tab_ = nullptr;
};
