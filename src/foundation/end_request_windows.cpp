#include "foundation/end_request.h"

/// Windows asks by closing the window, which the toolkit does by itself.
void on_end_request(QObject& /*context*/, std::function<void()> /*end*/) {}
