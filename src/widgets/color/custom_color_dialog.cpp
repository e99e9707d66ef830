/*
 * Connects the views of the color dialog to one ColorState. Each input handler passes the new
 * numbers to state_, then update_all_from_color() or update_alpha_views() writes the result to the
 * views. Writing to a field emits the same signal as typing in it, so is_updating_inputs_ is set
 * during updates and the field handlers return at once. The widgets must exist before
 * connect_signals() runs, and the signals are connected before the first update.
 */
#include "widgets/color/custom_color_dialog.h"

#include "foundation/app_config.h"
#include "foundation/text.h"
#include "widgets/button.h"
#include "widgets/color/alpha_slider.h"
#include "widgets/color/color_tabs.h"
#include "widgets/color/color_wheel.h"
#include "widgets/color/hue_slider.h"
#include "widgets/dialog_parts.h"
#include "widgets/owned_dialog.h"
#include "widgets/window_drag.h"

#include <QDialogButtonBox>
#include <QFrame>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QSpinBox>
#include <QTabWidget>

#include <algorithm>

using namespace Qt::StringLiterals;

std::optional<QColor> choose_color(QWidget* parent, const QColor& initial) {
    const OwnedDialog<CustomColorDialog> dialog(initial, parent);
    if (!dialog.run()) return {};
    // Copies the color into the result before `dialog` is destroyed, since get_color() returns a
    // reference to a member of the dialog.
    return dialog->get_color();
}

CustomColorDialog::CustomColorDialog(const QColor& initial_color, QWidget* parent)
    : QDialog(parent, Qt::FramelessWindowHint | Qt::Dialog), state_(initial_color) {
    setAccessibleName(u"Choose a color"_s);
    setup_ui();
    connect_signals();
    // With an invalid color, the views keep the defaults they were created with.
    if (initial_color.isValid()) update_all_from_color();
    apply_stylesheet();
    make_draggable(*this);
    rgb_tab_->hex_input->setFocus();  // ready for pasting a color code
    rgb_tab_->hex_input->selectAll();
}

// --- Widgets ---------------------------------------------------------------------------------------------------------

void CustomColorDialog::setup_ui() {
    // The widgets are created without a parent here and in the functions below. They become
    // children of the frame once their layouts are added to the frame's layout.
    alpha_slider_ = new AlphaSlider;
    alpha_slider_->setAccessibleName(u"Alpha"_s);

    QFrame* const frame = dialog_parts::create_frame(*this);
    frame->setMinimumSize(350, 500);
    auto* const layout = new QVBoxLayout(frame);
    layout->setContentsMargins(15, 15, 15, 15);
    layout->setSpacing(15);
    // The stretch factor gives extra height to this row, so the gradient grows and the other rows
    // don't.
    layout->addLayout(create_top_row(), 1);
    layout->addWidget(alpha_slider_);
    layout->addLayout(create_preview_row());
    layout->addWidget(create_buttons());
}

QHBoxLayout* CustomColorDialog::create_top_row() {
    color_wheel_ = new ColorWheel;
    color_wheel_->setAccessibleName(u"Saturation and value"_s);
    hue_slider_ = new HueSlider;
    hue_slider_->setAccessibleName(u"Hue"_s);

    auto* const row = new QHBoxLayout;
    row->setSpacing(10);
    row->addWidget(color_wheel_, 1);
    row->addWidget(hue_slider_);
    return row;
}

QHBoxLayout* CustomColorDialog::create_preview_row() {
    color_preview_ = new QFrame;
    // update_alpha_views() addresses the frame by this name in its style sheet.
    color_preview_->setObjectName(u"ColorPreview"_s);
    color_preview_->setFixedSize(80, 120);

    rgb_tab_ = new RGBTab;
    hsv_tab_ = new HSVTab;
    cmyk_tab_ = new CMYKTab;
    tabs_ = new QTabWidget;
    tabs_->setObjectName(u"ColorTabs"_s);
    tabs_->addTab(rgb_tab_, u"RGB"_s);
    tabs_->addTab(hsv_tab_, u"HSV"_s);
    tabs_->addTab(cmyk_tab_, u"CMYK"_s);

    auto* const row = new QHBoxLayout;
    row->setSpacing(15);
    row->addWidget(color_preview_);
    row->addWidget(tabs_, 1);
    return row;
}

QDialogButtonBox* CustomColorDialog::create_buttons() {
    auto* const box = new QDialogButtonBox;
    // The roles decide which signal of the box a button triggers: accepted() for OK and rejected()
    // for Cancel. These signals then close the dialog with the matching result.
    box->addButton(make_button({.text = u"OK"_s}), QDialogButtonBox::AcceptRole);
    box->addButton(make_button({.text = u"Cancel"_s}), QDialogButtonBox::RejectRole);
    connect(box, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(box, &QDialogButtonBox::rejected, this, &QDialog::reject);
    return box;
}

// The color is spread over several fields in each tab, so the fields of a group share one handler,
// which reads the whole group again.
void CustomColorDialog::connect_signals() {
    connect(color_wheel_, &ColorWheel::colorChanged, this, [this](const QColor& color) {
        state_.set_color(color);
        update_all_from_color();
    });
    connect(hue_slider_, &HueSlider::hueChanged, this, &CustomColorDialog::on_hue_changed);
    connect(alpha_slider_, &AlphaSlider::alphaChanged, this, &CustomColorDialog::on_alpha_changed);
    connect(rgb_tab_->a_input, &QSpinBox::valueChanged, this, &CustomColorDialog::on_alpha_input_changed);
    connect(rgb_tab_->a_percent_input, &QSpinBox::valueChanged, this, &CustomColorDialog::on_alpha_percent_changed);
    connect(rgb_tab_->hex_input, &QLineEdit::textChanged, this, &CustomColorDialog::on_hex_changed);
    for (const QSpinBox* input : {rgb_tab_->r_input, rgb_tab_->g_input, rgb_tab_->b_input})
        connect(input, &QSpinBox::valueChanged, this, &CustomColorDialog::on_rgb_changed);
    for (const QSpinBox* input : {hsv_tab_->h_input, hsv_tab_->s_input, hsv_tab_->v_input})
        connect(input, &QSpinBox::valueChanged, this, &CustomColorDialog::on_hsv_changed);
    for (const QSpinBox* input : {cmyk_tab_->c_input, cmyk_tab_->m_input, cmyk_tab_->y_input, cmyk_tab_->k_input})
        connect(input, &QSpinBox::valueChanged, this, &CustomColorDialog::on_cmyk_changed);
}

// --- User input ------------------------------------------------------------------------------------------------------

void CustomColorDialog::on_hue_changed(double hue) {
    // Must come before the call to the ColorWheel. That call may emit colorChanged() immediately,
    // whose handler passes the color to state_ and the hue of state_ back to the slider. With the
    // exact hue already stored, set_color() recognizes the hue of the color as a rounded copy and
    // keeps the exact one.
    state_.set_hue(hue);
    color_wheel_->set_hue(hue);  // if this changes the color, its signal updates the other views
}

// Needs no check of is_updating_inputs_, since AlphaSlider::set_alpha() doesn't emit
// alphaChanged().
void CustomColorDialog::on_alpha_changed(double alpha) {
    state_.set_alpha(alpha);
    update_alpha_views();
}

void CustomColorDialog::on_alpha_input_changed() {
    if (is_updating_inputs_) return;
    // Typing 128 stores 128 / 255 = 0.502, and the percent field then shows 50.
    state_.set_alpha_byte(rgb_tab_->a_input->value());
    update_alpha_views();
}

void CustomColorDialog::on_alpha_percent_changed() {
    if (is_updating_inputs_) return;
    // Typing 50 changes the byte field to 127. The percent field keeps 50, because state_ stores
    // the typed number.
    state_.set_alpha_percent(rgb_tab_->a_percent_input->value());
    update_alpha_views();
}

void CustomColorDialog::on_rgb_changed() {
    if (is_updating_inputs_) return;
    // If the three numbers match the current color, state_ ignores them and the typed HSV and CMYK
    // numbers survive.
    state_.set_rgb(rgb_tab_->r_input->value(), rgb_tab_->g_input->value(), rgb_tab_->b_input->value());
    update_all_from_color();
}

void CustomColorDialog::on_hsv_changed() {
    if (is_updating_inputs_) return;
    state_.set_hsv(hsv_tab_->numbers());
    // Refreshing the HSV fields too is harmless to typing, since state_ returns exactly the
    // numbers that were typed.
    update_all_from_color();
}

void CustomColorDialog::on_cmyk_changed() {
    if (is_updating_inputs_) return;
    state_.set_cmyk(cmyk_tab_->numbers());
    // The RGB color is calculated from the inks, but the CMYK fields show the typed numbers again.
    update_all_from_color();
}

void CustomColorDialog::on_hex_changed() {
    if (is_updating_inputs_) return;
    QLineEdit& field = *rgb_tab_->hex_input;
    // The cursor position and the number of digits have to be read first, because
    // update_all_from_color() replaces the text.
    const bool is_at_end = field.cursorPosition() == field.text().size();
    // text() returns a copy, so removing the "#" doesn't change the field. The sign must not
    // count, since the new text is written without it.
    const auto typed_digits = static_cast<int>(field.text().remove(u'#').trimmed().size());
    // Returns while the text is incomplete or stands for the current color, so the field isn't
    // rewritten during typing.
    if (!state_.set_hex(field.text())) return;
    update_all_from_color();
    // If the color is translucent, the dialog appends two digits for the opacity once the user has typed six. Selects
    // these two digits, so that further typing replaces them.
    const int end = static_cast<int>(field.text().size());
    // At an opacity byte of 128, typing "FF8000" turns the text into "FF800080". `end` is then 8
    // and the length 6 - 8 = -2, which selects backward from the end and leaves the cursor in
    // front of "80". For an opaque color, the length is 0 and nothing is selected. The limit of 0
    // covers a pasted "FF8000FF", which is shortened to six digits.
    if (is_at_end) field.setSelection(end, std::min(typed_digits - end, 0));
}

// --- Updating the views ----------------------------------------------------------------------------------------------

void CustomColorDialog::update_all_from_color() {
    const QColor& color = state_.color();
    // Without this flag, the first setValue() would call on_rgb_changed() with a mix of new and
    // old numbers. Going from (255, 0, 0) to (0, 255, 0), the red field would change first and the
    // state would become black. `color` refers to the color in state_, so the following lines
    // would then show black as well.
    const QScopedValueRollback updating(is_updating_inputs_, true);
    color_wheel_->set_color(color);
    // Takes the hue from state_ and not from the color, since a gray has no hue and the slider
    // would lose its position.
    hue_slider_->set_hue(state_.hue());
    alpha_slider_->set_color(color);
    rgb_tab_->r_input->setValue(color.red());
    rgb_tab_->g_input->setValue(color.green());
    rgb_tab_->b_input->setValue(color.blue());
    hsv_tab_->show_numbers(state_.hsv());
    cmyk_tab_->show_numbers(state_.cmyk());
    update_alpha_views();
}

/// Updates only the views that show the opacity. A new opacity must not move the selector in the ColorWheel.
void CustomColorDialog::update_alpha_views() {
    const QColor& color = state_.color();
    // When called from update_all_from_color(), this restores the flag to true, not false, so the
    // outer update stays protected until it ends.
    const QScopedValueRollback updating(is_updating_inputs_, true);
    // Passes the unrounded opacity, so the handle stays where the user has dragged it.
    alpha_slider_->set_alpha(state_.alpha());
    rgb_tab_->a_input->setValue(color.alpha());
    rgb_tab_->a_percent_input->setValue(state_.alpha_percent());

    QLineEdit& field = *rgb_tab_->hex_input;
    // setText() moves the cursor to the end, which would interrupt typing in the middle of the
    // text.
    const int cursor = field.cursorPosition();
    field.setText(state_.hex());
    field.setCursorPosition(cursor);

    // The name in the selector limits the style to the preview frame. The color components range
    // from 0 to 255, but the opacity from 0 to 1.
    color_preview_->setStyleSheet(
        u"#ColorPreview { background-color: rgba(%1, %2, %3, %4); border: 1px solid #555; border-radius: 8px; }"_s.arg(
            QString::number(color.red()), QString::number(color.green()), QString::number(color.blue()),
            text::decimal(state_.alpha())));
}

// --- Style -----------------------------------------------------------------------------------------------------------

void CustomColorDialog::apply_stylesheet() {
    // The general rule removes the focus outline, so the border colors have to show which widget
    // has the keyboard focus. Of several matching rules with equal weight, the last one wins. The
    // :focus rule for buttons and tabs therefore has to stay below the :hover and :selected rules
    // that also set the border color. #HexInput is the name set in RGBTab.
    setStyleSheet(
        AppConfig::style(uR"(
        * { font-family: "@PRIMARY_FONT"; color: @LABEL_ALT_COLOR; outline: none; }
        #MainFrame { background-color: @BACKGROUND_DIALOG; border: 1px solid @BORDER_COLOR; border-radius: 12px; }
        QLabel { font-size: 10pt; color: @LABEL_COLOR; font-weight: normal; }

        QSpinBox, QLineEdit { background-color: @BACKGROUND_INPUT; border: 1px solid @BORDER_COLOR; border-radius: 6px;
                              padding: 5px; color: @LIGHT_TWO; font-size: 10pt; font-weight: bold; min-width: 60px; }
        QSpinBox:focus, QLineEdit:focus { border: 1px solid @PRIMARY_ALT_COLOR;
                                          background-color: @BACKGROUND_INPUT_FOCUS; }
        #HexInput { font-family: "Courier New"; text-transform: uppercase; }

        QPushButton { background-color: @BUTTON_BG; color: @LIGHT_TWO; border: 1px solid @BORDER_ALT_COLOR;
                      border-radius: 6px; padding: 8px 20px; font-size: 10pt; font-weight: bold; }
        QPushButton:hover { background-color: @BUTTON_HOVER_BG; border-color: @BORDER_HOVER_COLOR; }
        QPushButton:pressed { background-color: @PRIMARY_ALT_COLOR; }

        QTabWidget::pane { border: 1px solid @BORDER_COLOR; border-radius: 6px; background-color: @BACKGROUND_TAB;
                           padding: 5px; }
        QTabBar::tab { background-color: @DARK_THREE; color: @LABEL_COLOR; border: 1px solid @BORDER_COLOR;
                       border-bottom: none; border-top-left-radius: 6px; border-top-right-radius: 6px;
                       padding: 8px 20px; margin-right: 2px; font-size: 10pt; font-weight: bold; min-width: 60px;
                       text-align: center; }
        QTabBar::tab:selected { background-color: @PRIMARY_ALT_COLOR; color: @LIGHT_TWO;
                                border-color: @PRIMARY_ALT_COLOR; }
        QPushButton:focus, QTabBar::tab:focus { border-color: @LABEL_ALT_COLOR; }
        QTabBar::tab:hover:!selected { background-color: @BUTTON_BG; color: @LIGHT_TWO; }
        QTabWidget::tab-bar { left: 5px; }
    )"));
}
