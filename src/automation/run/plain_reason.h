#pragma once

#include <QString>

#include <exception>

/// Returns the reason for a failure in words for the user. WebDriver's own messages are meant for developers.
QString plain_reason(const std::exception& error);
