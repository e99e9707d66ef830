#pragma once

#include "automation/design/design_check.h"
#include "automation/steps/submission.h"

#include <optional>

/// What has become of a listing, by the marketplace's answer to the last click and by a look at the saved design. None:
/// it has arrived.
std::optional<FailureKind> failure_of(const steps::Submission& submission, const DesignLook& look);

/// The address that the card may keep; null when nothing shows that it is this design's.
QString proven_address(const steps::Submission& submission, const DesignLook& look);
