#include "catalog/product_data.h"

using namespace Qt::StringLiterals;

namespace {

OrderedMap<QString> fit_type_locators(const CatalogProduct& product) {
    OrderedMap<QString> locators;
    // If a product has only one fit type, the page shows no checkbox for it.
    if (product.fit_types.size() < 2) return locators;
    for (const QString& fit : product.fit_types) locators.set(fit, u"flowcheckbox."_s + fit.toLower() + u"-checkbox"_s);
    return locators;
}

OrderedMap<QString> price_locators(const CatalogProduct& product) {
    QStringList markets = product.markets;
    if (product.id == u"POP_SOCKET")
        markets.append(u"JP"_s);  // the page has a price field for Japan, although the product isn't sold there
    OrderedMap<QString> locators;
    for (const QString& market : markets) {
        locators.set(market, u"//price-editor[.//strong[text()='"_s + ProductData::ALL_MARKETS().value(market).domain +
                                 u"']]//input[@formcontrolname='amount']"_s);
    }
    return locators;
}

OrderedMap<QString> print_option_locators(const CatalogProduct& product) {
    OrderedMap<QString> locators{
        {u"scale_slider"_s, u"mat-slider.scale-slider"_s},
        {u"horizontal_btn"_s, u"button#center-horizontal-btn"_s},
        {u"vertical_btn"_s, u"button#center-vertical-btn"_s},
        {u"fill_btn"_s, u"button#fill-artwork-btn"_s},
    };
    if (product.has_background_color()) {
        const QString button = u"button#color-btn"_s;
        const bool nested = product.id == u"THROW_PILLOW";
        locators.set(u"background_color_btn"_s,
                     nested ? button + u"[popoverclass='color-picker-popover'] img"_s : button);
        locators.set(u"background_color_input"_s, u"color-editable-input input[spellcheck='false']"_s);
        return locators;
    }
    locators.set(u"front_delete_btn"_s, u"img.delete-button"_s);
    if (product.prints_on_back()) {
        locators.set(u"back_toggle_btn"_s, u"button.btn-BACK"_s);
        locators.set(u"back_upload_input"_s, u"input#"_s + product.id + u"-BACK-wizzy"_s);
    } else {
        locators.set(u"front_upload_input"_s, u"input#"_s + product.id + u"-DESIGN-wizzy"_s);
    }
    return locators;
}

OrderedMap<ProductLocators> all_locators(const QList<CatalogProduct>& products) {
    OrderedMap<ProductLocators> locators;
    for (const CatalogProduct& product : products) {
        locators.set(product.id, {u"button."_s + product.id + u"-edit-btn"_s, fit_type_locators(product),
                                  price_locators(product), print_option_locators(product)});
    }
    return locators;
}

}  // namespace

const OrderedMap<ProductLocators>& ProductData::SELECTORS() {
    static const OrderedMap<ProductLocators> locators = all_locators(PRODUCTS());
    return locators;
}
