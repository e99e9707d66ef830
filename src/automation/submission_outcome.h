#pragma once

#include "automation/design/design_check.h"
#include "automation/steps/submission.h"

#include <optional>

/// Returns how the submission failed, according to the marketplace's response and the check of the saved design;
/// nullopt if the marketplace has received the design.
std::optional<FailureKind> failure_of(const steps::Submission& submission, const DesignCheck& check);

/// Returns the edit URL to store on the card; null if the URL may belong to another design.
QString confirmed_edit_url(const steps::Submission& submission, const DesignCheck& check);
