#include "widgets/price_spin_box.h"

#include "widgets/wheel.h"

#include <QEvent>
#include <QLineEdit>

namespace {

/// Whether the sign at this place separates thousands. "0.500" cannot: no group of thousands is led by a zero.
bool separates_thousands(QStringView text, qsizetype at) {
    qsizetype end = at + 1;
    while (end < text.size() && text[end].isDigit()) ++end;
    return at > 0 && text.front() != u'0' && end - at - 1 == 3;
}

}  // namespace

PriceSpinBox::PriceSpinBox(double maximum, QWidget* parent) : QDoubleSpinBox(parent) {
    setDecimals(2);
    setRange(0.01, maximum);
    setButtonSymbols(QAbstractSpinBox::NoButtons);
    setAlignment(Qt::AlignCenter);
    ignore_wheel_without_focus(this);
    lineEdit()->installEventFilter(this);
}

double PriceSpinBox::valueFromText(const QString& text) const {
    return QDoubleSpinBox::valueFromText(with_system_signs(text));
}

QValidator::State PriceSpinBox::validate(QString& text, int& position) const {
    // Only a copy is rewritten: the sign just typed may yet turn out to separate thousands.
    QString rewritten = with_system_signs(text);
    int position_in_copy = position;
    return QDoubleSpinBox::validate(rewritten, position_in_copy);
}

void PriceSpinBox::fixup(QString& text) const {
    text = with_system_signs(text);
    QDoubleSpinBox::fixup(text);
}

QString PriceSpinBox::with_system_signs(const QString& text) const {
    const QString decimal_sign = locale().decimalPoint();
    QString result;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const QChar sign = text[at];
        const bool is_foreign = (sign == u'.' || sign == u',') && decimal_sign != sign;
        if (!is_foreign) {
            result += sign;
        } else if (!separates_thousands(text, at)) {
            result += decimal_sign;
        }
    }
    return result;
}

/// A double click marks the whole price. Marking a word of it, such as the point, let "21" typed over 19.99 make
/// 192.99.
bool PriceSpinBox::eventFilter(QObject* watched, QEvent* event) {
    switch (event->type()) {
        case QEvent::MouseButtonDblClick:
            lineEdit()->selectAll();
            return is_double_clicked_ = true;
        case QEvent::MouseMove:
            return is_double_clicked_;
        case QEvent::MouseButtonRelease:
            is_double_clicked_ = false;
            break;
        default:
            break;
    }
    return QDoubleSpinBox::eventFilter(watched, event);
}
