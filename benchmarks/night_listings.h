#pragma once

#include "practice/practice_design.h"
#include "store/list/card.h"
#include "store/records/template_record.h"

#include <QString>
#include <QStringList>

#include <random>

/// Templates, listings and edits of the night, and the comparison of a design with its card.
namespace night {

/// Returns the templates by ID. Each one has copies with other prices or artwork settings, which edits choose.
const Templates& templates();

/// Returns the beginning of the listing's title. Edits only append to it.
QString title_of(int number);
/// Returns whether the design belongs to the listing, even if an edit has changed its title.
bool is_design_of(int number, const PracticeDesign& design);

CardRecord new_listing(int number, std::mt19937& random);

/// Returns the design that the marketplace has after the listing was uploaded without faults.
PracticeDesign design_for(const CardRecord& listing);

/// Changes one part of the listing, or several. Returns what was changed.
QString edit(Card& card, std::mt19937& random);

/// Adds a product and a country that are in no template. Edits must not remove them.
void add_offers(PracticeDesign& design);
/// Returns the keys of the design's checkboxes, one for each product and market.
QStringList offers_of(const PracticeDesign& design);

/// Returns how the design differs from its card, or an empty text. `added_offers` were added on the marketplace.
QString find_difference(const Card& card, const PracticeDesign& design, const QStringList& added_offers);

}  // namespace night
