#pragma once

#include "store/templates/editable_product.h"

#include <vector>

/// A template while somebody changes it: its name, and each product of the catalogue. Made once and refilled, so that
/// whatever shows a product can keep pointing at it.
class TemplateEditing {
public:
    explicit TemplateEditing(
        const UserPrices& catalogue);  ///< a new template: everything, everywhere, at the catalogue's prices

    void open(const TemplateRecord& record);

    /// The template as it is now. What this version doesn't know of the opened one stays in it.
    TemplateRecord record() const;
    QString label() const;  ///< as TemplateRecord::label(), without products that the catalogue has no more

    void set_all_markets(bool are_chosen);

    QString name;
    std::vector<ProductEditing> products;  ///< in the catalogue's order

private:
    TemplateRecord opened_;
};

/// The template with the prices at which its editor shows the chosen markets, also where it lacks one or holds one that
/// can't be set: what goes online is what the user saw. A price that is no number stays, so that the run tells of it.
TemplateRecord with_shown_prices(const TemplateRecord& record, const UserPrices& catalogue);

namespace template_names {

QString for_new(const Templates& templates);                        ///< "New Template 4"
QString for_copy(const QString& name, const Templates& templates);  ///< "Summer (Copy 2)"

}  // namespace template_names
