#pragma once

#include "automation/run/run_failure.h"

#include <QString>
#include <QStringList>

/// Detector for the marketplace's publishing limit. The marketplace disables the publish button when the limit is
/// reached, but also for a faulty listing or template, so a single failure proves nothing.
class PublishingLimit {
public:
    /// Records a failure. Returns true if the marketplace's publishing limit has probably been reached: two listings in
    /// a row couldn't be published, with the same message. If listings with other templates are waiting, the two must
    /// have different templates.
    bool record_failure(const RunFailure& failure, const QString& template_id, const QStringList& waiting_templates);
    /// Forgets the last failure. Call this after a successful run and at the end of the queue.
    void reset() { last_message_.clear(); }

private:
    QString last_message_;
    QString last_template_id_;
};
