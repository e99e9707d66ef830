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
    bool is_offered = true;  ///< one that is off is no offer
};

webdriver::Element open_product_dialog(RunContext& run);

/// All at once. Pages may draw them anew after each click, so their elements are good for one.
QList<ProductBox> read_product_boxes(RunContext& run, const webdriver::Element& dialog);

/// The boxes may come late, one by one, and some only when the last one is scrolled to. They are complete when nothing
/// has changed for half a second.
QList<ProductBox> wait_for_product_boxes(RunContext& run, const webdriver::Element& dialog);

}  // namespace steps
