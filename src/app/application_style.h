#pragma once

#include <QString>

/// The look of the whole window. Widgets take a shared look by their object name, such as "PrimaryButton" or
/// "SectionTitle"; rules further down win over earlier ones of equal weight.
QString application_style();
