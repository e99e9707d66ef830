#pragma once

#include "store/records/fingerprint.h"
#include "store/records/template_record.h"

/// Fingerprints of a template's offered products, as a run would upload them: one for each part that "Skip Fields" can
/// exclude, and one for the rest. 0 means unknown or excluded from comparisons.
struct TemplateFingerprints {
    Fingerprint products = 0;  ///< products with markets, fit types, background colors and print options
    Fingerprint prices = 0;
    Fingerprint colors = 0;

    TemplateFingerprints() = default;
    explicit TemplateFingerprints(const TemplateRecord& record);  ///< `record` must come from with_shown_prices()

    bool differs_from(const TemplateFingerprints& other) const;

    bool operator==(const TemplateFingerprints&) const = default;
};
