#pragma once

class RunContext;

namespace steps {

/// Opens the card's design page, signing in on the way when the marketplace asks for it.
void open_design_page(RunContext& run);

/// To be called before the listing is entered: from then on it must be this page.
void keep_to_page(RunContext& run);

}  // namespace steps
