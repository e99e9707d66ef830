#pragma once

#include "store/records/fingerprint.h"
#include "store/records/template_record.h"

/// What a template says of its offered products, as a run sends it: one mark for each part that "Skip Fields" can keep
/// back, and one for the rest. 0: not known, or not to be compared.
struct TemplateMarks {
    Mark products = 0;  ///< with their markets, fit types, background colours and print
    Mark prices = 0;
    Mark colors = 0;

    TemplateMarks() = default;
    explicit TemplateMarks(const TemplateRecord& record);  ///< with the prices that a run would send

    bool differs_from(const TemplateMarks& other) const;

    bool operator==(const TemplateMarks&) const = default;
};
