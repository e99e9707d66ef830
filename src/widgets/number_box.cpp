#include "widgets/number_box.h"

#include "catalog/price.h"
#include "foundation/app_config.h"
#include "widgets/page.h"
#include "widgets/scrolling.h"

#include <QApplication>
#include <QFocusEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QScrollArea>
#include <QTimer>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

NumberBox::NumberBox(double minimum, double maximum, int decimals, const QString& accessible_name) {
    setDecimals(decimals);
    setRange(minimum, maximum);
    setAccessibleName(accessible_name);
    setButtonSymbols(QAbstractSpinBox::NoButtons);
    setAlignment(Qt::AlignCenter);
    setKeyboardTracking(false);
    setFocusPolicy(Qt::StrongFocus);  // the default policy would also focus the field when the user scrolls over it
    lineEdit()->installEventFilter(this);
    connect(lineEdit(), &QLineEdit::textEdited, this, &NumberBox::on_text_edited);
    connect(this, &NumberBox::editingFinished, this, &NumberBox::finish_edit);
}

// --- Parsing and validation ------------------------------------------------------------------------------------------

/// Returns the typed number, or std::nullopt if the text is invalid. If the box shows a special text instead of its
/// minimum, an empty text stands for the minimum.
std::optional<double> NumberBox::parse(const QString& text) const {
    const QString number = without_suffix(text).trimmed();
    if (number.isEmpty() && !specialValueText().isEmpty()) return minimum();
    if (has_third_decimal(number)) return std::nullopt;
    const std::optional<double> parsed = number_text::parse(number, single_separator_);
    const bool is_fraction_lost = parsed && decimals() == 0 && *parsed != std::floor(*parsed);
    return is_fraction_lost ? std::nullopt : parsed;
}

/// Returns whether a digit was added to a price that already has two decimals. Such a text must be rejected: "9.999"
/// would be read as 9999, because the point would count as a thousands separator.
bool NumberBox::has_third_decimal(const QString& number) const {
    return single_separator_ == number_text::SingleSeparator::Thousands && !is_new_number_ &&
           number.size() > textFromValue(value()).size();
}

QString NumberBox::without_suffix(const QString& text) const {
    return text.endsWith(suffix()) ? text.chopped(suffix().size()) : text;
}

/// Returns the typed number, or the previous one if the text is invalid. Rounds it to the visible decimals, which Qt
/// doesn't do.
double NumberBox::valueFromText(const QString& text) const {
    return QString::number(parse(text).value_or(value()), 'f', decimals()).toDouble();
}

/// Allows numbers outside the range while the user is typing. If a digit were rejected, the field would show a
/// different number than the user typed.
QValidator::State NumberBox::validate(QString& text, int& /*position*/) const {
    const auto is_allowed = [](QChar character) {
        return character.isDigit() || character.isSpace() || character == u'.' || character == u',';
    };
    if (!std::ranges::all_of(without_suffix(text), is_allowed)) return QValidator::Invalid;
    const std::optional<double> number = parse(text);
    return number && *number >= minimum() && *number <= maximum() ? QValidator::Acceptable : QValidator::Intermediate;
}

/// Called by Qt if an edit is finished with an invalid text, but also if another window becomes active. The user can
/// then return and continue typing.
void NumberBox::fixup(QString& /*text*/) const {
    if (isVisible() && isActiveWindow()) show_hint();
}

/// Shows for a few seconds which numbers are valid. A tooltip would already disappear with the click or change of focus
/// that has finished the edit.
void NumberBox::show_hint() const {
    constexpr int DISTANCE = 4;
    const QString range = u"from %1 to %2"_s.arg(textFromValue(minimum()), textFromValue(maximum()));
    const QString text = decimals() == 0 ? u"Enter a whole number %1."_s.arg(range)
                                         : u"Enter a number %1 with up to %2 decimals."_s.arg(range).arg(decimals());
    const QScrollArea* const area = enclosing_scroll_area(*this);
    QWidget* const surface = area ? area->widget() : window();  // scrolls and disappears together with this box
    static QPointer<QLabel> hint;
    delete hint;
    hint = new QLabel(text, surface);
    hint->setAttribute(Qt::WA_TransparentForMouseEvents);
    hint->setStyleSheet(
        AppConfig::style(u"background: @DARK_THREE; color: @TEXT_COLOR; border: 1px solid @WARNING_COLOR; "
                         "border-radius: 6px; padding: 4px 8px;"));
    hint->adjustSize();
    const QRect room = surface->visibleRegion().boundingRect();
    const QPoint corner = mapTo(surface, QPoint(0, 0));
    const int below = corner.y() + height() + DISTANCE;
    const bool fits_below = below + hint->height() <= room.bottom();
    const int y = fits_below ? below : corner.y() - DISTANCE - hint->height();
    // The user may have scrolled the box out of view.
    hint->move(std::min(corner.x(), room.right() - hint->width()),
               std::max(room.top(), std::min(y, room.bottom() - hint->height())));
    hint->show();
    QTimer::singleShot(5s, hint, &QObject::deleteLater);
}

void NumberBox::on_text_edited(const QString& text) {
    qApp->installEventFilter(this);
    const QString integer_part = textFromValue(value()).chopped(decimals());
    is_new_number_ = is_new_number_ || !text.startsWith(integer_part);
}

void NumberBox::revert_edit() {
    setValue(value());
    finish_edit();
}

void NumberBox::finish_edit() {
    lineEdit()->setModified(false);
    is_new_number_ = false;
    qApp->removeEventFilter(this);
}

// --- Finishing an edit -----------------------------------------------------------------------------------------------

bool NumberBox::event(QEvent* event) {
    const bool is_key = event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress;
    if (is_key && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape && lineEdit()->isModified()) {
        if (event->type() == QEvent::KeyPress) {
            revert_edit();
            selectAll();  // lets the user replace the number by typing, just as after pressing Enter
        }
        event->accept();
        return true;
    }
    return QDoubleSpinBox::event(event);
}

/// Finishes the edit on a click elsewhere on the page. While a number is being edited, this filter receives all events
/// of the application.
bool NumberBox::eventFilter(QObject* watched, QEvent* event) {
    if (watched == lineEdit() && handle_mouse_in_text(*event)) return true;
    if (event->type() == QEvent::MouseButtonPress && watched->isWidgetType()) {
        const auto* const clicked = static_cast<const QWidget*>(watched);
        if (clicked != this && !isAncestorOf(clicked) && is_on_page_with(*clicked)) {
            interpretText();
            finish_edit();
        }
    }
    return QDoubleSpinBox::eventFilter(watched, event);
}

/// Returns whether the widget is on the same page as this box. The window's own buttons and edges don't count, so that
/// the user can minimize or move the window and continue typing.
bool NumberBox::is_on_page_with(const QWidget& widget) const {
    const QWidget* page = this;
    while (!page->isWindow() && !qobject_cast<const Page*>(page)) page = page->parentWidget();
    return page == &widget || page->isAncestorOf(&widget);
}

void NumberBox::focusOutEvent(QFocusEvent* event) {
    if (event->reason() != Qt::ActiveWindowFocusReason && event->reason() != Qt::PopupFocusReason) {
        QDoubleSpinBox::focusOutEvent(event);
        return;
    }
    lineEdit()->event(event);  // hides the text cursor
    QWidget::focusOutEvent(event);
}

void NumberBox::hideEvent(QHideEvent* event) {
    if (event->spontaneous()) {
        // The window was only minimized. Don't call QDoubleSpinBox::hideEvent(), which would apply a half-typed number.
        QWidget::hideEvent(event);
        return;
    }
    QDoubleSpinBox::hideEvent(event);
}

void NumberBox::showEvent(QShowEvent* event) {
    if (event->spontaneous()) {
        // The window was only restored. Don't call QDoubleSpinBox::showEvent(), which would discard the typed text.
        QWidget::showEvent(event);
        return;
    }
    QDoubleSpinBox::showEvent(event);
}

/// Leaves Page Up and Page Down to the surrounding widgets. Qt would change the number by ten steps.
void NumberBox::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_PageUp || event->key() == Qt::Key_PageDown) {
        event->ignore();
        return;
    }
    QDoubleSpinBox::keyPressEvent(event);
}

// --- Mouse -----------------------------------------------------------------------------------------------------------

void NumberBox::wheelEvent(QWheelEvent* event) { event->ignore(); }

/// Selects the whole number on a double click. Qt would select only a part, such as the decimal point, and a newly
/// typed number would be mixed with digits of the old one.
bool NumberBox::handle_mouse_in_text(const QEvent& event) {
    switch (event.type()) {
        case QEvent::MouseButtonDblClick:
            lineEdit()->selectAll();
            is_double_clicked_ = true;
            return true;
        case QEvent::MouseMove:
            return is_double_clicked_;
        case QEvent::MouseButtonRelease:
            is_double_clicked_ = false;
            return false;
        default:
            return false;
    }
}

PriceBox::PriceBox(double maximum, const QString& accessible_name)
    : NumberBox(price::MIN_PRICE, maximum, 2, accessible_name) {
    set_single_separator(number_text::SingleSeparator::Thousands);
}
