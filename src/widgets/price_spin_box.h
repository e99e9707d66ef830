#pragma once

#include <QDoubleSpinBox>

/// A box for one price. "24.99" and "24,99" both mean 24.99, whatever the system's decimal sign: otherwise a German
/// system would make 2499.00 of the first. The other sign separates thousands only before exactly three digits.
class PriceSpinBox : public QDoubleSpinBox {
    Q_OBJECT

public:
    explicit PriceSpinBox(double maximum, QWidget* parent = nullptr);

    double valueFromText(const QString& text) const override;
    QValidator::State validate(QString& text, int& position) const override;
    void fixup(QString& text) const override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QString with_system_signs(const QString& text) const;

    bool is_double_clicked_ = false;  ///< and the button still held
};
