#pragma once

#include "foundation/number_text.h"

#include <QDoubleSpinBox>

/// A box for a number on a page that scrolls. The wheel always scrolls the page. What is typed counts when it is
/// finished: with Enter, when the box is left, or with a click elsewhere on its page. It does not count when another
/// program or a dialog takes the focus: a listing that starts meanwhile must not go online with half a price. An
/// emptied box, and one that holds no number, shows the old number again.
class NumberBox : public QDoubleSpinBox {
    Q_OBJECT

public:
    NumberBox(double lowest, double highest, int decimals, const QString& accessible_name);

    int whole_value() const { return qRound(value()); }
    void give_up_typing();  ///< the old number stays

    double valueFromText(const QString& text) const override;
    QValidator::State validate(QString& text, int& position) const override;

protected:
    void set_single_sign(number_text::SingleSign single_sign) { single_sign_ = single_sign; }

    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    std::optional<double> read(const QString& text) const;
    bool has_third_decimal(const QString& number) const;
    QString without_suffix(const QString& text) const;
    void go_on_typing(const QString& text);
    void end_typing();
    bool is_on_same_page(const QWidget& widget) const;
    bool handle_mouse_in_text(const QEvent& event);

    number_text::SingleSign single_sign_ = number_text::SingleSign::Decimal;
    bool is_written_anew_ = false;    ///< what is typed keeps nothing of the number that was shown
    bool is_double_clicked_ = false;  ///< and the button still held
};

/// For a price in whatever currency.
class PriceBox : public NumberBox {
    Q_OBJECT

public:
    PriceBox(double highest, const QString& accessible_name);
};
