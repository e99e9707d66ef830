#pragma once

#include <QString>
#include <QStringList>

#include <chrono>

class RunContext;

/// The listing form has a section for each language, and a header whose button opens and closes the section. Many pages
/// contain the fields of a section only while it is open. So only the header shows whether the form has a language.
namespace steps {

/// Waits for the listing form and returns the language code of its first section.
QString primary_section(RunContext& run);

/// Returns the language codes of the form's sections; empty if there is no form.
QStringList language_sections(RunContext& run);

/// Returns whether the form has sections, but none for this language. First waits for the section, since the page may
/// be rendering its sections again. If `timeout` isn't positive, checks only once.
bool lacks_section(RunContext& run, const QString& code,
                   std::chrono::steady_clock::duration timeout = std::chrono::seconds(5));

/// Opens the section of a language unless it is open, and waits until the page has stopped moving. On some pages, this
/// closes the other sections. Waits at most `seconds` (0: the default timeout). Returns whether the section was closed.
bool open_section(RunContext& run, const QString& code, int seconds = 0);

}  // namespace steps
