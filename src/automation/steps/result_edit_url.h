#pragma once

#include <QSet>
#include <QString>
#include <QStringList>

class RunContext;

namespace steps {

/// Returns the normalized edit URLs of designs that the page links to.
QSet<QString> linked_designs(RunContext& run);

/// Returns the edit URL in the browser's address, otherwise `edit_url`, which is the submitted design's URL known so
/// far.
QString resolve_result_edit_url(RunContext& run, const QString& edit_url);

/// Returns the edit URL of the only design that the page links to, apart from `older_designs`, which it linked to
/// before the submission; null if there is none or more than one.
QString find_linked_design(RunContext& run, const QSet<QString>& older_designs);

/// Returns the edit URL of the design that the overview page lists under one of these titles; null if there is none or
/// more than one.
QString find_edit_url_by_title(RunContext& run, const QStringList& titles);

/// Returns the normalized edit URL if the text is the URL of a design's edit page on the marketplace, otherwise null.
QString parse_edit_url(const QString& text);

}  // namespace steps
