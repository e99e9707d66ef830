#pragma once

#include <QString>

struct CardJob;
struct ShownListing;

/// What a corrected design goes on selling though the template no longer has it: "Hoodie in Germany". Only what this
/// listing has sent counts, and what its page has shown (`before`). An edit takes nothing away.
QString still_offered(const CardJob& job, const ShownListing& before);
