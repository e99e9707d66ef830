#pragma once

#include "foundation/json.h"
#include "foundation/ordered_map.h"
#include "store/records/print_options.h"

#include <QList>
#include <QString>
#include <QStringList>

#include <memory>
#include <optional>

/// Settings of one product in a template. Fit types, colors and background color are nullopt if the template doesn't
/// contain them, and empty if none is chosen.
struct ProductSettings {
    QString product_id;
    bool enabled = false;
    QStringList markets;
    std::optional<QStringList> fit_types;
    std::optional<QStringList> colors;
    std::optional<QString> background_color;
    /// Prices by market code, as entered on the marketplace, such as "19.99" or "2500.0". Invalid prices are replaced
    /// with empty strings.
    OrderedMap<QString> prices;
    PrintOptions print_options;

    bool is_offered() const { return enabled && !markets.isEmpty(); }
    bool reuploads_front() const;  ///< whether edits must upload the front picture again for this product
};

/// Template with the products to offer, their countries, appearance and prices. Keeps its JSON unchanged, including
/// keys that this version of the program doesn't know. Copies share the JSON.
class TemplateRecord {
public:
    TemplateRecord() : TemplateRecord(Json::object()) {}
    explicit TemplateRecord(Json record) : record_(std::make_shared<const Json>(std::move(record))) {}

    const Json& json() const { return *record_; }
    /// Returns false for an invalid entry, which isn't shown to the user, but stays in the file.
    bool is_readable() const { return record_->is_object(); }
    TemplateRecord renamed(const QString& name) const;
    QString name() const;                     ///< template's name; null if the record has none
    QList<ProductSettings> products() const;  ///< products in the order of the record
    QStringList enabled_markets() const;      ///< markets of all enabled products, without duplicates
    /// Returns the text that lists show for this template, such as "Tees (7) [Youth]". The number adds up the countries
    /// of each product, even of disabled products. The brackets contain the children's fit types that are chosen for
    /// the standard T-shirt.
    QString label() const;

    static QString display_name(const QString& name);  ///< the name, or "Unnamed Template" if it is blank
    /// Product whose children's fit types label() appends in brackets.
    static constexpr QLatin1StringView YOUTH_FITS_PRODUCT{"STANDARD_TSHIRT"};
    static QString label(const QString& name, qsizetype market_total, const QStringList& fit_types);

private:
    std::shared_ptr<const Json> record_;
};

/// All templates by ID. A map that is shared through SharedTemplates is never modified: each change creates a new map.
using Templates = OrderedMap<TemplateRecord>;
using SharedTemplates = std::shared_ptr<const Templates>;

/// Stored instead of a template's ID if the user has chosen "Custom settings" for a listing. A new design then gets the
/// products that are saved in the marketplace account.
inline constexpr QLatin1StringView CUSTOM_SETTINGS_ID{"custom"};
inline constexpr QLatin1StringView CUSTOM_SETTINGS_NAME{"Custom settings"};
