#include "widgets/button.h"

#include "foundation/icon_cache.h"
#include "foundation/text.h"
#include "widgets/double_click.h"

#include <QPainter>
#include <QPushButton>
#include <QStyleOptionButton>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Shows where the space bar would click. A style sheet could draw the line only around the text, or as a border that
/// moves the button's neighbours. Besides, it keeps its text off its icon, where a style sheet leaves 2 pixels.
class FocusButton : public QPushButton {
public:
    QSize sizeHint() const override {
        return QPushButton::sizeHint() + QSize(needs_gap() ? fontMetrics().horizontalAdvance(GAP) : 0, 0);
    }

protected:
    void initStyleOption(QStyleOptionButton* option) const override {
        QPushButton::initStyleOption(option);
        if (needs_gap()) option->text.prepend(GAP);
    }

    void paintEvent(QPaintEvent* event) override {
        QPushButton::paintEvent(event);
        if (!hasFocus() || !window()->testAttribute(Qt::WA_KeyboardFocusChange)) return;
        static const QStringList FILLED{u"PrimaryButton"_s, u"PrimaryActionButton"_s, u"DangerButton"_s,
                                        u"DeleteButton"_s};
        static const QStringList ROUND{u"ToggleButton"_s, u"FilterButton"_s};
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        const bool is_filled = FILLED.contains(objectName()) || isChecked() || property("active").toBool();
        painter.setPen(QColor(is_filled ? AppConfig::LIGHT_TWO : AppConfig::PRIMARY_COLOR));
        const bool is_round = ROUND.contains(objectName()) && text().size() < 2;  // around an icon
        const double radius = is_round ? std::min(width(), height()) / 2.0 : 5;
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
    }

private:
    static constexpr QChar GAP = u' ';

    bool needs_gap() const { return !icon().isNull() && !text().isEmpty() && !text().startsWith(GAP); }
};

}  // namespace

QPushButton* make_button(const ButtonParts& parts) {
    auto* const button = new FocusButton;
    if (parts.sign.isEmpty())
        set_face(*button, parts.text, parts.icon, parts.icon_color);
    else
        set_sign(*button, parts.sign);
    button->setObjectName(parts.look);
    button->setAccessibleName(parts.name);
    button->setToolTip(parts.tooltip.isEmpty() ? parts.name : parts.tooltip);
    button->setCursor(Qt::PointingHandCursor);
    if (parts.double_click_is_one) take_double_click_as_one(button);
    return button;
}

void set_sign(QPushButton& button, const QString& icon) {
    button.setFont(IconCache::text_font());
    button.setText(IconFont::text(icon));
}

void set_face(QPushButton& button, const QString& text, const QString& icon, const QString& icon_color) {
    button.setText(text::escape_mnemonics(text));
    button.setIcon(icon.isEmpty() ? QIcon() : get_cached_icon(icon, icon_color));
}
