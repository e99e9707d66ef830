#pragma once

#include <QString>

#include <exception>

/// Why something failed, as the user reads it. A browser names its reasons for programmers.
QString plain_reason(const std::exception& error);
