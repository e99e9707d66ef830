#pragma once

class RunContext;

namespace steps {

/// Opens the card's design page, signing in on the way when the marketplace asks for it.
void open_design_page(RunContext& run);

/// To be called before the listing is entered: from then on it must be this page.
void keep_to_page(RunContext& run);

/// Throws when the browser shows another page by now, or another design's: somebody may have clicked there, and a site
/// may load its page anew or lead to another one.
void require_same_page(RunContext& run);

}  // namespace steps
