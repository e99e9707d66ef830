#pragma once

#include "support/control.h"
#include "templates/templates_page.h"

#include <QAbstractSpinBox>
#include <QPushButton>

/// Simulated user who operates the Templates page with mouse and keyboard. Controls are found by their text or
/// accessible name. For a control that belongs to a product, the product's title is required, too.
class PageUser {
public:
    explicit PageUser(const TemplatesPage& page) : page_(page) {}

    template <typename Control = QAbstractButton>
    Control& control(const QString& name, const QString& product = {}) const {
        return ::control<Control>(place(product), name);
    }
    void click(const QString& name, const QString& product = {}) const { ::click(place(product), name); }
    void type(const QString& field, const QString& text, const QString& product) const {
        auto& box = control<QAbstractSpinBox>(field, product);
        box.setFocus();
        box.selectAll();
        QTest::keyClicks(&box, text);
    }

    /// Returns the widget that contains a product's settings, or the whole page if `product` is empty.
    const QWidget& place(const QString& product) const {
        if (product.isEmpty()) return page_;
        for (const auto* const title : page_.findChildren<QPushButton*>(QStringLiteral("ProductTitleButton")))
            if (title->text().startsWith(QStringLiteral(" %1 (").arg(product)))
                return *title->parentWidget()->parentWidget();
        throw std::runtime_error("There is no product " + product.toStdString());
    }
    void open(const QString& product) const {
        QTest::mouseClick(place(product).findChild<QPushButton*>(QStringLiteral("ProductTitleButton")), Qt::LeftButton);
    }

private:
    const TemplatesPage& page_;
};
