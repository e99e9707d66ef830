#include "queue/publishing_limit.h"

#include <algorithm>

bool PublishingLimit::is_reached(const RunFailure& failure, const QString& template_id,
                                 const QStringList& waiting_templates) {
    if (failure.kind != FailureKind::PublishingClosed) {
        forget();
        return false;
    }
    const bool is_the_only_template =
        std::ranges::all_of(waiting_templates, [&](const QString& other) { return other == template_id; });
    const bool is_reached = words_ == failure.text && (template_id_ != template_id || is_the_only_template);
    words_ = failure.text;
    template_id_ = template_id;
    return is_reached;
}
