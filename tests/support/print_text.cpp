#include "support/print_text.h"

#include <QDebug>

#include <ostream>

void PrintTo(const QString& text, std::ostream* stream) { *stream << QDebug::toString(text).toStdString(); }
