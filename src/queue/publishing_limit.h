#pragma once

#include "queue/run_failure.h"

#include <QString>
#include <QStringList>

/// Tells the marketplace's limit of publications from a fault of one listing or template: both close the publish
/// button.
class PublishingLimit {
public:
    /// Two listings in a row that meet the same words have reached it. Where listings with other templates wait, the
    /// two must have different ones.
    bool is_reached(const RunFailure& failure, const QString& template_id, const QStringList& waiting_templates);
    void forget() { words_.clear(); }  ///< a listing has got through, or the run has ended

private:
    QString words_;  ///< that the last listing met
    QString template_id_;
};
