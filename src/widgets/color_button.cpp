/*
 * Paints a square button from a list of colors: the last one fills the left part and the first one
 * the rest, so a single color fills it all. Hover, keyboard focus and the checked state choose the
 * border. With an empty list, nothing is painted.
 */
#include "widgets/color_button.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"

#include <QPainter>

using namespace Qt::StringLiterals;

namespace {

/// Share of the button's width that shows the second color. For shirts with colored sleeves, this is the color of the
/// body, so it gets the larger share.
constexpr double SECOND_COLOR_SHARE = 0.65;

// qGray() weighs green most and blue least: yellow gives 215 and counts as light, pure red gives
// 87 and doesn't.
bool is_light(const QColor& color) { return qGray(color.rgb()) > 160; }

}  // namespace

ColorButton::ColorButton(int side, const QStringList& colors) {
    setFixedSize(side, side);
    setCursor(Qt::PointingHandCursor);
    setAttribute(Qt::WA_Hover);
    set_colors(colors);
}

void ColorButton::set_colors(const QStringList& colors) {
    colors_.clear();
    for (const QString& color : colors) colors_.append(QColor(color));
    update();
}

void ColorButton::paintEvent(QPaintEvent*) {
    if (colors_.isEmpty()) return;
    const bool has_keyboard_focus = hasFocus() && window()->testAttribute(Qt::WA_KeyboardFocusChange);
    const bool is_highlighted = underMouse() || has_keyboard_focus;
    QPen border{QColor(AppConfig::DARK_FOUR)};
    if (isChecked()) border = QPen(QColor(AppConfig::PRIMARY_COLOR), 2);
    // Comes last so that the highlight wins over the border of a checked button.
    if (is_highlighted) border = QPen(QColor(AppConfig::LIGHT_TWO));

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    QLinearGradient fill(0, 0, width(), 0);
    fill.setColorAt(0, colors_.last());
    fill.setColorAt(SECOND_COLOR_SHARE, colors_.last());
    fill.setColorAt(SECOND_COLOR_SHARE + 0.01, colors_.first());
    fill.setColorAt(1, colors_.first());
    painter.setBrush(fill);
    painter.setPen(border);
    // Half of the pen's width falls outside the path. Without this inset, the widget's edge would
    // cut off part of the border.
    const double edge = border.widthF() / 2;
    painter.drawRoundedRect(QRectF(rect()).adjusted(edge, edge, -edge, -edge), 6, 6);

    if (!isChecked()) return;
    // The last color covers the center, so it decides which check mark stands out.
    const QString check_mark_color = is_light(colors_.last()) ? AppConfig::DARK_ONE : AppConfig::LIGHT_TWO;
    QRect check_mark(0, 0, width() * 14 / 25, height() * 14 / 25);
    check_mark.moveCenter(rect().center());
    get_cached_icon(u"fa5s.check"_s, check_mark_color).paint(&painter, check_mark);
}
