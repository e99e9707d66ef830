#pragma once

#include "automation/design/entered_listing.h"
#include "store/records/sent_listing.h"

class DesignPlan;
struct CardJob;

/// Returns the content of the design after its submission: the entered values, together with what an edit left
/// unchanged. `old_texts` contains the fields that still show their previous text although the run entered a new one.
SentListing expected_listing(const CardJob& job, const DesignPlan& plan, const EnteredListing& entered,
                             const EnteredTexts& old_texts = {});
