#pragma once

#include "store/sent_listing.h"

struct CardJob;
struct EnteredListing;

/// What a listing remembers once a run has submitted what it has entered. When nobody knows whether that arrived, it
/// may be offered there by now, and all else counts as it was.
SentListing after_submission(const CardJob& job, const EnteredListing& entered, bool has_arrived);
