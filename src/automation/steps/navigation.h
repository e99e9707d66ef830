#pragma once

class RunContext;

namespace steps {

/// Opens the card's design page, signing in on the way when the marketplace asks for it.
void open_design_page(RunContext& run);

}  // namespace steps
