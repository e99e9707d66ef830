#pragma once

#include "foundation/json.h"
#include "foundation/ordered_map.h"
#include "store/records/print_options.h"

#include <QList>
#include <QString>
#include <QStringList>

#include <memory>
#include <optional>

/// What a template says of one product, as its readers need it. What the template lacks stays empty; fit types,
/// colours and background colour tell "not there" from "none chosen".
struct ProductSettings {
    QString product_id;
    bool enabled = false;
    QStringList markets;
    std::optional<QStringList> fit_types;
    std::optional<QStringList> colors;
    std::optional<QString> background_color;
    OrderedMap<QString> prices;  ///< market code to the price as it is typed: "19.99", "2500.0"; empty: no number
    PrintOptions print_options;

    bool is_offered() const { return enabled && !markets.isEmpty(); }
    bool gets_front_again() const;  ///< an edit uploads the front picture for it, too
};

/// A template: which products are offered where, how they look and what they cost. It keeps the JSON that it came
/// from whole, keys that this version doesn't know included. Copies share it.
class TemplateRecord {
public:
    TemplateRecord() : TemplateRecord(Json::object()) {}
    explicit TemplateRecord(Json record) : record_(std::make_shared<const Json>(std::move(record))) {}

    const Json& json() const { return *record_; }
    bool is_readable() const { return record_->is_object(); }  ///< nothing shows what is none, but the file keeps it
    TemplateRecord renamed(const QString& name) const;
    QString name() const;                     ///< null when the record has none
    QList<ProductSettings> products() const;  ///< in the record's own order
    QStringList enabled_markets() const;      ///< of all enabled products, each once
    QString label() const;  ///< "Tees (7) [Youth]", as lists show it; counts markets of disabled products, too

    static QString display_name(const QString& name);  ///< "Unnamed Template" if the name is blank
    static constexpr QLatin1StringView LABELLED_PRODUCT{"STANDARD_TSHIRT"};  ///< whose youth sizes the label names
    static QString label(const QString& name, qsizetype market_total, const QStringList& fit_types);

private:
    std::shared_ptr<const Json> record_;
};

/// All templates by id. Shared and never changed in place: whoever reloads the file makes a new one.
using Templates = OrderedMap<TemplateRecord>;
using SharedTemplates = std::shared_ptr<const Templates>;

/// The choice that stands for "no template": the products saved in the marketplace account.
inline constexpr QLatin1StringView CUSTOM_SETTINGS_ID{"custom"};
inline constexpr QLatin1StringView CUSTOM_SETTINGS_NAME{"Custom settings"};
