#pragma once

#include <QSet>
#include <QString>

class RunContext;

namespace steps {

struct Submission {
    bool success = false;
    QString action;  ///< "Publish" or "Save Draft"
};

/// Publishes the design or saves it as a draft, and waits for the marketplace's own sign that it is done. It never
/// clicks a submitting button twice.
Submission handle_final_submission(RunContext& run);

/// The canonical edit addresses of the designs that the page's links name.
QSet<QString> linked_designs(RunContext& run);

/// Finds the edit address of the design just submitted and keeps it in the job. Null when nothing on the page proves
/// one.
QString resolve_result_edit_url(RunContext& run);

/// The canonical form of a text that names a design's edit page on the marketplace; null for anything else.
QString proven_edit_url(const QString& text);

}  // namespace steps
