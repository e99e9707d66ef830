#pragma once

#include "automation/design/entered_listing.h"
#include "store/records/sent_listing.h"

class DesignPlan;
struct CardJob;

/// What a design has got of its listing once it holds what a run has entered, but for some texts that it still shows as
/// they were before.
SentListing after_submission(const CardJob& job, const DesignPlan& plan, const EnteredListing& entered,
                             const EnteredTexts& old_texts = {});
