#pragma once

#include "foundation/ordered_map.h"

#include <QByteArray>
#include <QImage>
#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

// Designs as the practice marketplace stores them. Markets, fit types and colors are named as in the catalog.

struct PracticeFile {
    QString name{};
    QByteArray bytes{};

    QImage image() const { return QImage::fromData(bytes); }
};

/// One side of a product. Drinkware and accessories only use the front.
struct PracticeSide {
    std::optional<PracticeFile> artwork{};
    int deletions = 0;  ///< how often the user has deleted the artwork in the product's editor
    int scale = 100;    ///< print size in percent, 1 to 100
    bool centered_horizontally = false;
    bool centered_vertically = false;
    bool filled = false;
};

struct PracticeProduct {
    QString id{};
    QStringList markets{};
    QStringList fit_types{};
    QStringList colors{};
    OrderedMap<QString> prices{};  ///< prices exactly as typed, by market
    QString background_color{};
    PracticeSide front{};
    PracticeSide back{};
};

struct PracticeTexts {
    QString brand{};
    QString title{};
    QString bullet_1{};
    QString bullet_2{};
    QString description{};

    bool operator==(const PracticeTexts&) const = default;
};

struct PracticeDesign {
    QString id{};
    std::optional<PracticeFile> artwork{};
    QList<PracticeProduct> products{};  ///< products selected in at least one market
    OrderedMap<PracticeTexts> texts{};  ///< by language; languages without any text are omitted
    std::optional<bool> translation{};  ///< whether the marketplace may translate the texts; nullopt if not answered
    QString action{};                   ///< how the design was last saved: "draft" or "publish"
    int saves = 0;

    PracticeProduct product(QStringView product_id) const {
        for (const PracticeProduct& product : products)
            if (product.id == product_id) return product;
        return {};
    }
};
