#pragma once

#include <QString>

/// Creates a script for the browser that calls a function from one of this folder's .js files, such as
/// "steps/listing_fields.js". The function gets the script's arguments.
QString page_script(const QString& file_name, const QString& function);
