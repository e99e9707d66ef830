#pragma once

#include <QString>

#include <iosfwd>

/// Makes GoogleTest print texts as such; by default, it prints the bytes of each character. All test files include this
/// header through a compiler option, since it has an effect only where the compiler knows it.
void PrintTo(const QString& text, std::ostream* stream);
