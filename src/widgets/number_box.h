#pragma once

#include "foundation/number_text.h"

#include <QDoubleSpinBox>

/// Number field for pages that scroll: the wheel always scrolls the page. A typed number takes effect with Enter, when
/// another control gets the focus, or with a click elsewhere on the page. It doesn't take effect when a dialog or
/// another program becomes active, since a listing could then be uploaded with a half-typed price. Invalid input is
/// replaced by the previous number, and a hint says which numbers are valid.
class NumberBox : public QDoubleSpinBox {
    Q_OBJECT

public:
    NumberBox(double minimum, double maximum, int decimals, const QString& accessible_name);

    int whole_value() const { return qRound(value()); }
    void revert_edit();  ///< discards the typed text and shows the previous number

    double valueFromText(const QString& text) const override;
    QValidator::State validate(QString& text, int& position) const override;
    void fixup(QString& text) const override;

protected:
    void set_single_separator(number_text::SingleSeparator separator) { single_separator_ = separator; }

    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    std::optional<double> parse(const QString& text) const;
    bool has_third_decimal(const QString& number) const;
    QString without_suffix(const QString& text) const;
    void show_hint() const;
    void on_text_edited(const QString& text);
    void finish_edit();
    bool is_on_page_with(const QWidget& widget) const;
    bool handle_mouse_in_text(const QEvent& event);

    number_text::SingleSeparator single_separator_ = number_text::SingleSeparator::Decimal;
    bool is_new_number_ = false;      ///< for prices: whether the user has changed more than the decimals
    bool is_double_clicked_ = false;  ///< whether the mouse button is still held after a double click
};

/// Number field for a price in any currency.
class PriceBox : public NumberBox {
    Q_OBJECT

public:
    PriceBox(double maximum, const QString& accessible_name);
};
