#pragma once

#include "automation/design/design_check.h"
#include "automation/steps/submission.h"

#include <optional>

/// Returns the submission's failure according to the marketplace's response and the check of the saved design; nullopt
/// if there is none.
std::optional<FailureKind> failure_of(const steps::Submission& submission, const DesignCheck& check);

/// Returns the edit URL to store on the card; null if it is unknown or may belong to another design.
QString confirmed_edit_url(const steps::Submission& submission, const DesignCheck& check);
