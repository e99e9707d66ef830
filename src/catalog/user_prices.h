#pragma once

#include "catalog/catalog_product.h"
#include "foundation/files.h"
#include "foundation/json.h"

#include <QList>

/// Products with the user's own prices, and the file that stores the prices.
class UserPrices {
public:
    explicit UserPrices(const QString& path);

    const QList<CatalogProduct>& products() const { return products_; }
    ProductPrices prices_for(QStringView product_id) const;  ///< empty if the product is unknown

    /// Changes a price. Returns false if the product is unknown or not sold in this market.
    bool set(QStringView product_id, PriceType type, const QString& market, double price);

    /// Adds `amount`, which may be negative, to all prices of a product, whatever their currency. Limits the result.
    void adjust(QStringView product_id, int amount);

    void reset(QStringView product_id);  ///< restores the built-in prices of one product
    bool reset_all();  ///< restores all built-in prices; returns false if the prices file can't be deleted

    void load();  ///< reads the file, discarding unsaved changes; prices missing from it get their built-in values
    void retry_load();                     ///< reads the file again if the last attempt failed; keeps unsaved changes
    bool save(QString* reason = nullptr);  ///< returns false and sets `reason` if changes could not be saved
    bool are_saved() const { return changes_.empty(); }
    bool are_loaded() const { return !file_.read_failed(); }  ///< false if the file exists but could not be read

private:
    CatalogProduct* find(QStringView product_id);

    QList<CatalogProduct> products_;
    Json changes_ = Json::object();       ///< unsaved changes, with the same JSON structure as the file
    Json file_content_ = Json::object();  ///< last read content; save() keeps entries that this version doesn't know
    UserFile file_;
};
