#include "widgets/button.h"

#include "foundation/icon_cache.h"
#include "foundation/text.h"
#include "widgets/double_click.h"

#include <QHelpEvent>
#include <QPainter>
#include <QStyleOptionButton>
#include <QToolTip>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
constexpr QChar GAP = u' ';
}  // namespace

/// Returns whether the button needs a space between icon and text. With a style sheet, Qt leaves only 2 pixels there.
bool Button::needs_gap() const { return !icon().isNull() && !text().isEmpty() && !text().startsWith(GAP); }

QSize Button::size_with_text() const {
    return QPushButton::sizeHint() + QSize(needs_gap() ? fontMetrics().horizontalAdvance(GAP) : 0, 0);
}

/// Returns the size of a button that shows only its icon: nearly square, with additional room for a menu arrow.
QSize Button::size_without_text() const {
    const int height = QPushButton::sizeHint().height();
    return {height + (menu() ? 20 : 6), height};
}

QSize Button::sizeHint() const { return is_text_shown_ ? size_with_text() : size_without_text(); }

int Button::width_of_text() const {
    const bool takes_room = !isHidden() || sizePolicy().retainSizeWhenHidden();
    return takes_room ? size_with_text().width() - size_without_text().width() : 0;
}

void Button::set_text_shown(bool is_shown) {
    if (is_text_shown_ == is_shown) return;
    is_text_shown_ = is_shown;
    updateGeometry();
    update();
}

void Button::initStyleOption(QStyleOptionButton* option) const {
    QPushButton::initStyleOption(option);
    if (!is_text_shown_)
        option->text.clear();
    else if (needs_gap())
        option->text.prepend(GAP);
}

bool Button::event(QEvent* event) {
    if (event->type() != QEvent::ToolTip || is_text_shown_ || !toolTip().isEmpty()) return QPushButton::event(event);
    QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(), text().trimmed(), this);
    return true;
}

/// Draws the focus frame. A style sheet could draw it only around the text, or as a border. On a button that has no
/// border otherwise, that would move the neighboring buttons.
void Button::paintEvent(QPaintEvent* event) {
    QPushButton::paintEvent(event);
    if (!hasFocus() || !window()->testAttribute(Qt::WA_KeyboardFocusChange)) return;
    static const QStringList FILLED{u"PrimaryButton"_s, u"PrimaryActionButton"_s, u"DangerButton"_s,
                                    u"DeleteButton"_s,  u"ConfirmButton"_s,       u"CancelButton"_s};
    static const QStringList ROUND{u"ToggleButton"_s, u"FilterButton"_s, u"CopyAllButton"_s};
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const bool is_filled = FILLED.contains(objectName()) || isChecked() || property("active").toBool();
    painter.setPen(QColor(is_filled ? AppConfig::LIGHT_TWO : AppConfig::PRIMARY_COLOR));
    const bool is_round = ROUND.contains(objectName()) && text().size() < 2;  // a single character is an icon
    const double radius = is_round ? std::min(width(), height()) / 2.0 : 5;
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
}

Button* make_button(const ButtonParts& parts) {
    auto* const button = new Button;
    if (parts.glyph.isEmpty())
        set_text_and_icon(*button, parts.text, parts.icon, parts.icon_color);
    else
        set_glyph(*button, parts.glyph);
    button->setObjectName(parts.object_name);
    button->setAccessibleName(parts.name);
    button->setToolTip(parts.tooltip.isEmpty() ? parts.name : parts.tooltip);
    button->setCursor(Qt::PointingHandCursor);
    if (parts.ignores_double_click) ignore_double_click(button);
    return button;
}

void set_glyph(QPushButton& button, const QString& icon) {
    button.setFont(IconCache::text_font());
    button.setText(IconFont::text(icon));
}

void set_text_and_icon(QPushButton& button, const QString& text, const QString& icon, const QString& icon_color) {
    button.setText(text::escape_mnemonics(text));
    button.setIcon(icon.isEmpty() ? QIcon() : get_cached_icon(icon, icon_color));
}
