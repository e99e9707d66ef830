#pragma once

#include "catalog/catalog_product.h"
#include "foundation/files.h"
#include "foundation/json.h"

#include <QList>

/// The products with the prices that the user gave them, and the file that keeps these.
class UserPrices {
public:
    UserPrices(const QList<CatalogProduct>& factory, const QString& path);

    const QList<CatalogProduct>& products() const { return products_; }

    bool set(QStringView product_id, PriceType type, const QString& market, double price);
    void raise(QStringView product_id, int amount);
    void reset(QStringView product_id);
    bool reset_all();

    void load();
    void retry_load();
    bool save(QString* reason);
    bool are_saved() const { return changes_.empty(); }
    bool are_known() const { return !file_.is_unread(); }  ///< false: the file has others, which could not be read

private:
    CatalogProduct* find(QStringView product_id);

    const QList<CatalogProduct> factory_;
    QList<CatalogProduct> products_ = factory_;
    Json changes_ = Json::object();  ///< what the file lacks, written as in the file
    UserFile file_;
};
