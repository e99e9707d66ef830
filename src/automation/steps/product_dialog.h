#pragma once

#include "webdriver/element.h"

#include <QList>
#include <QString>

class RunContext;

namespace steps {

/// Checkbox for one product in one market.
struct ProductBox {
    webdriver::Element element;
    QString key;  ///< product and market, see ProductMarket::from_key()
    bool is_ticked = false;
    bool is_offered = true;  ///< false if the page has disabled the checkbox
};

webdriver::Element open_product_dialog(RunContext& run);

/// Reads all boxes at once. Leaves out boxes that don't stand for a single market, such as one that selects all markets
/// of a product. The returned elements become invalid when the page re-renders them, which may happen after any click.
QList<ProductBox> read_product_boxes(RunContext& run, const webdriver::Element& dialog);

/// Waits until the boxes haven't changed for half a second, and returns them. Some pages add boxes one by one, or only
/// after the last one was scrolled into view.
QList<ProductBox> wait_for_product_boxes(RunContext& run, const webdriver::Element& dialog);

}  // namespace steps
