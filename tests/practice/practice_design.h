#pragma once

#include "foundation/ordered_map.h"

#include <QByteArray>
#include <QImage>
#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

/// What the practice marketplace knows of a design. Markets, fit types and colours are called as in the catalogue.

struct PracticeFile {
    QString name{};
    QByteArray bytes{};

    QImage image() const { return QImage::fromData(bytes); }
};

/// One side of a product. Drinkware and accessories have only a front.
struct PracticeSide {
    std::optional<PracticeFile> artwork{};
    int deletions = 0;  ///< how often its artwork was deleted in the product's editor
    int scale = 100;    ///< percent, 1 to 100
    bool centered_horizontally = false;
    bool centered_vertically = false;
    bool filled = false;
};

struct PracticeProduct {
    QString id{};
    QStringList markets{};
    QStringList fit_types{};
    QStringList colors{};
    OrderedMap<QString> prices{};  ///< by market, as typed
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
    QList<PracticeProduct> products{};  ///< those ticked in at least one market
    OrderedMap<PracticeTexts> texts{};  ///< by language; one without any text is left out
    std::optional<bool> translation{};  ///< the seller's answer; nothing: not asked yet
    QString action{};                   ///< the last one: "draft" or "publish"
    int saves = 0;

    PracticeProduct product(QStringView product_id) const {
        for (const PracticeProduct& product : products)
            if (product.id == product_id) return product;
        return {};
    }
};
