#pragma once

#include "store/templates/editable_product.h"

#include <vector>

/// Template that is being edited: its name and the settings of each product in the catalog. An editor can keep one
/// object and call open() for each template: references to the products stay valid.
class EditableTemplate {
public:
    /// Starts with a new template that offers all products in all markets at the user's default prices.
    explicit EditableTemplate(const UserPrices& catalog_prices);

    void open(const TemplateRecord& record);

    /// Returns the edited template. Keeps unknown keys of the opened template, but not those inside known products.
    TemplateRecord record() const;
    QString label() const;  ///< like TemplateRecord::label(), but only for products and markets in the catalog

    void set_all_markets(bool are_chosen);

    QString name;
    std::vector<EditableProduct> products;  ///< products in the order of the catalog

private:
    TemplateRecord opened_;
};

/// Returns the template with the prices that its editor would show, so that exactly those are uploaded: missing prices
/// and prices beyond the limits are replaced. A price that isn't a number is kept, so that the run reports it.
TemplateRecord with_shown_prices(const TemplateRecord& record, const UserPrices& catalog_prices);

namespace template_names {

QString for_new(const Templates& templates);                        ///< unused name, such as "New Template 4"
QString for_copy(const QString& name, const Templates& templates);  ///< unused name, such as "Summer (Copy 2)"

}  // namespace template_names
