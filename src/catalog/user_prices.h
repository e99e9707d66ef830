#pragma once

#include "catalog/catalog_product.h"
#include "foundation/files.h"
#include "foundation/json.h"

#include <QList>

/// The products with the prices that the user gave them, and the file that keeps these.
class UserPrices {
public:
    explicit UserPrices(const QString& path);

    const QList<CatalogProduct>& products() const { return products_; }
    ProductPrices of(QStringView product_id) const;  ///< none for a product that the catalogue lacks

    bool set(QStringView product_id, PriceType type, const QString& market,
             double price);                          ///< false: not offered there
    void raise(QStringView product_id, int amount);  ///< the same number in every currency, both types
    void reset(QStringView product_id);              ///< to the factory's
    bool reset_all();                                ///< and deletes the file; false: not yet

    void load();  ///< the file's, and the factory's where it has none
    void retry_load();
    bool save(QString* reason = nullptr);  ///< false while the file lacks a change
    bool are_saved() const { return changes_.empty(); }
    bool are_known() const { return !file_.is_unread(); }  ///< false: the file has others, which could not be read

private:
    CatalogProduct* find(QStringView product_id);

    QList<CatalogProduct> products_;
    Json changes_ = Json::object();  ///< what the file lacks, written as in the file
    Json read_ = Json::object();     ///< what the file held
    UserFile file_;
};
