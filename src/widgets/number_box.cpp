#include "widgets/number_box.h"

#include "catalog/price.h"
#include "widgets/page.h"

#include <QApplication>
#include <QFocusEvent>
#include <QLineEdit>

#include <algorithm>

NumberBox::NumberBox(double lowest, double highest, int decimals, const QString& accessible_name) {
    setDecimals(decimals);
    setRange(lowest, highest);
    setAccessibleName(accessible_name);
    setButtonSymbols(QAbstractSpinBox::NoButtons);
    setAlignment(Qt::AlignCenter);
    setKeyboardTracking(false);
    setFocusPolicy(Qt::StrongFocus);  // the default takes the focus by the wheel
    lineEdit()->installEventFilter(this);
    connect(lineEdit(), &QLineEdit::textEdited, this, &NumberBox::go_on_typing);
    connect(this, &NumberBox::editingFinished, this, &NumberBox::end_typing);
}

// --- The text --------------------------------------------------------------------------------------------------------

/// A box that may be empty has a text for its lowest number.
std::optional<double> NumberBox::read(const QString& text) const {
    const QString number = without_suffix(text).trimmed();
    if (number.isEmpty() && !specialValueText().isEmpty()) return minimum();
    if (has_third_decimal(number)) return std::nullopt;
    return number_text::read(number, single_sign_);
}

/// A digit too many in a price that stood there already: 9.99 would become 9999.
bool NumberBox::has_third_decimal(const QString& number) const {
    return single_sign_ == number_text::SingleSign::SeparatesThousands && !is_written_anew_ &&
           number.size() > textFromValue(value()).size();
}

QString NumberBox::without_suffix(const QString& text) const {
    return text.endsWith(suffix()) ? text.chopped(suffix().size()) : text;
}

/// Rounded as the box shows it: Qt takes the number from here as it is.
double NumberBox::valueFromText(const QString& text) const {
    return QString::number(read(text).value_or(value()), 'f', decimals()).toDouble();
}

/// A number that is out of range stays until it is finished: without its last digit it would be another one.
QValidator::State NumberBox::validate(QString& text, int& /*position*/) const {
    const auto may_belong = [](QChar character) {
        return character.isDigit() || character.isSpace() || character == u'.' || character == u',';
    };
    if (!std::ranges::all_of(without_suffix(text), may_belong)) return QValidator::Invalid;
    const std::optional<double> number = read(text);
    return number && *number >= minimum() && *number <= maximum() ? QValidator::Acceptable : QValidator::Intermediate;
}

void NumberBox::go_on_typing(const QString& text) {
    qApp->installEventFilter(this);
    const QString whole_and_sign = textFromValue(value()).chopped(decimals());
    is_written_anew_ = is_written_anew_ || !text.startsWith(whole_and_sign);
}

void NumberBox::give_up_typing() {
    setValue(value());
    end_typing();
}

void NumberBox::end_typing() {
    lineEdit()->setModified(false);
    is_written_anew_ = false;
    qApp->removeEventFilter(this);
}

// --- When it is finished ---------------------------------------------------------------------------------------------

bool NumberBox::event(QEvent* event) {
    const bool is_key = event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress;
    if (is_key && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape && lineEdit()->isModified()) {
        if (event->type() == QEvent::KeyPress) {
            give_up_typing();
            selectAll();  // as Enter does: the next number would come between the digits of the old one
        }
        event->accept();
        return true;
    }
    return QDoubleSpinBox::event(event);
}

/// While somebody types, all clicks come by here.
bool NumberBox::eventFilter(QObject* watched, QEvent* event) {
    if (watched == lineEdit() && handle_mouse_in_text(*event)) return true;
    if (event->type() == QEvent::MouseButtonPress && watched->isWidgetType()) {
        const auto* const clicked = static_cast<const QWidget*>(watched);
        if (clicked != this && !isAncestorOf(clicked) && is_on_same_page(*clicked)) {
            interpretText();
            end_typing();
        }
    }
    return QDoubleSpinBox::eventFilter(watched, event);
}

/// The window's own buttons and edges are no part of it: who minimises or moves the window goes on typing later.
bool NumberBox::is_on_same_page(const QWidget& widget) const {
    const QWidget* page = this;
    while (!page->isWindow() && !qobject_cast<const Page*>(page)) page = page->parentWidget();
    return page == &widget || page->isAncestorOf(&widget);
}

void NumberBox::focusOutEvent(QFocusEvent* event) {
    if (event->reason() != Qt::ActiveWindowFocusReason && event->reason() != Qt::PopupFocusReason)
        return QDoubleSpinBox::focusOutEvent(event);
    lineEdit()->event(event);  // without its cursor
    QWidget::focusOutEvent(event);
}

void NumberBox::hideEvent(QHideEvent* event) {
    if (event->spontaneous()) return QWidget::hideEvent(event);  // the window is only minimised
    QDoubleSpinBox::hideEvent(event);
}

void NumberBox::showEvent(QShowEvent* event) {
    if (event->spontaneous()) return QWidget::showEvent(event);  // Qt's own would put the old number over the new one
    QDoubleSpinBox::showEvent(event);
}

/// Whoever goes on down the page after typing a price must not lower it by ten.
void NumberBox::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_PageUp || event->key() == Qt::Key_PageDown) return event->ignore();
    QDoubleSpinBox::keyPressEvent(event);
}

// --- The mouse -------------------------------------------------------------------------------------------------------

void NumberBox::wheelEvent(QWheelEvent* event) { event->ignore(); }

/// A double click marks the whole number. Marking a word of it, such as the point, let "21" typed over 19.99 make
/// 192.99.
bool NumberBox::handle_mouse_in_text(const QEvent& event) {
    switch (event.type()) {
        case QEvent::MouseButtonDblClick:
            lineEdit()->selectAll();
            return is_double_clicked_ = true;
        case QEvent::MouseMove:
            return is_double_clicked_;
        case QEvent::MouseButtonRelease:
            is_double_clicked_ = false;
            return false;
        default:
            return false;
    }
}

PriceBox::PriceBox(double highest, const QString& accessible_name)
    : NumberBox(price::LOWEST, highest, 2, accessible_name) {
    set_single_sign(number_text::SingleSign::SeparatesThousands);
}
