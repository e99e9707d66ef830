#pragma once

#include <QString>

#include <exception>

/// Returns the reason for a failure. Replaces WebDriver's most common messages, which are meant for developers.
QString plain_reason(const std::exception& error);

/// Returns the message for a page that has not loaded within the timeout from the settings.
QString page_timeout_message(int page_load_timeout_ms);
