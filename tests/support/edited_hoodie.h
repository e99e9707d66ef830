#pragma once

#include "automation/design/design_check.h"

/// Values of a hoodie with artwork on its back, as entered by a run or as shown by its page.
struct Hoodie {
    QString title = QStringLiteral("Cat");
    QString bullet = QStringLiteral("Soft");
    QString price = QStringLiteral("35.99");
    int scale = 80;
    QStringList markets{QStringLiteral("US"), QStringLiteral("DE")};
    QString image = QStringLiteral("old.png");  ///< the page showed "old.png" before the run
    bool keeps_image_url = false;  ///< the run uploads artwork, but the page shows it with the URL of the old one

    static QString id() { return QStringLiteral("STANDARD_PULLOVER_HOODIE"); }
};

inline EnteredListing entered(const Hoodie& hoodie) {
    EnteredProduct product;
    product.settings.product_id = Hoodie::id();
    product.settings.markets = hoodie.markets;
    product.settings.prices = {{QStringLiteral("US"), hoodie.price}};
    product.artwork = {.images = hoodie.image, .old_images = Hoodie().image};
    if (hoodie.keeps_image_url || hoodie.image != Hoodie().image) product.artwork.is_on_back = true;
    product.artwork.placement.scale = hoodie.scale;
    EnteredListing listing;
    listing.products.products = {product};
    listing.texts.set(QStringLiteral("en"),
                      {{"title", json::from_text(hoodie.title)}, {"featureBullet1", json::from_text(hoodie.bullet)}});
    return listing;
}

inline ShownListing shown(const Hoodie& hoodie) {
    const ShownEditor editor{.prices = {{QStringLiteral("US"), hoodie.price}},
                             .has_back = true,
                             .scale = hoodie.scale,
                             .images = hoodie.image};
    return {.markets = {{Hoodie::id(), hoodie.markets}},
            .editors = {{Hoodie::id(), editor}},
            .texts = entered(hoodie).texts};
}
