#pragma once

#include <QString>

/// Returns a script for the browser that calls a function from one of this module's .js files, such as
/// "steps/listing_fields.js". The function receives the script's arguments.
QString page_script(const QString& file_name, const QString& function);
