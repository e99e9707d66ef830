#include "queue/publishing_limit.h"

#include <algorithm>

bool PublishingLimit::record_failure(const RunFailure& failure, const QString& template_id,
                                     const QStringList& waiting_templates) {
    if (failure.kind != FailureKind::PublishingClosed) {
        reset();
        return false;
    }
    const bool is_the_only_template =
        std::ranges::all_of(waiting_templates, [&](const QString& other) { return other == template_id; });
    const bool is_reached = last_message_ == failure.text && (last_template_id_ != template_id || is_the_only_template);
    last_message_ = failure.text;
    last_template_id_ = template_id;
    return is_reached;
}
