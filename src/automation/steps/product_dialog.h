#pragma once

#include "webdriver/element.h"

#include <QList>
#include <QString>

class RunContext;

namespace steps {

/// One product in one market, as the product dialog offers it.
struct ProductBox {
    webdriver::Element element;
    QString key;  ///< see ProductMarket
    bool is_ticked = false;
};

webdriver::Element open_product_dialog(RunContext& run);

QList<ProductBox> read_product_boxes(RunContext& run, const webdriver::Element& dialog);

/// The boxes may come late and one by one. They are complete when nothing has changed for half a second.
QList<ProductBox> wait_for_product_boxes(RunContext& run, const webdriver::Element& dialog);

}  // namespace steps
