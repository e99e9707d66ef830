/*
 * Keeps the usage figures for the stored DeepL key and allows one request at a time. refresh() and
 * set_usage() first drop the figures of a replaced key. send_request() fetches new ones in the
 * background, and its callback stores them, records the problem or starts over; changed()
 * announces each outcome.
 */
#include "services/deepl_usage.h"

#include "foundation/background_task.h"
#include "foundation/clock.h"

#include <utility>

using namespace Qt::StringLiterals;

namespace {

QString usage_problem(const TaskError& error) {
    if (error.kind == TaskError::KeyRejected) return u"Authentication failed: "_s + with_reason(error);
    if (is_connection_failure(error.kind)) return u"Network error: "_s + error.message;
    return u"An unexpected error occurred: "_s + with_reason(error);
}

}  // namespace

void DeepLUsage::refresh() {
    reset_if_key_changed();
    if (is_requesting_)
        refresh_pending_ = true;
    else if (!key_.isEmpty())
        send_request();
    emit changed();
}

void DeepLUsage::set_usage(const UsageData& figures) {
    reset_if_key_changed();
    figures_ = figures;
    time_of_figures_ = clock_time::local_now().time();
    problem_.clear();
    emit changed();
}

void DeepLUsage::reset_if_key_changed() {
    const QString key = keys_.read(ServiceKey::DeepL);
    if (key == key_) return;
    key_ = key;
    figures_.reset();
    problem_.clear();
}

void DeepLUsage::send_request() {
    is_requesting_ = true;
    run_in_background(
        pools::files(), this, [key = key_] { return DeepLClient(key).usage(); },
        [this, used_key = key_](const TaskResult<UsageData>& figures) {
            // Must be cleared before the call of refresh() below, which would otherwise only set
            // refresh_pending_ again and send nothing.
            is_requesting_ = false;
            const bool was_refresh_pending = std::exchange(refresh_pending_, false);
            // An answer for a key replaced in the meantime is dropped, whether it holds figures or
            // an error.
            if (was_refresh_pending || used_key != keys_.read(ServiceKey::DeepL)) {
                refresh();
            } else if (figures) {
                set_usage(*figures);
            } else {
                // Figures from an earlier success stay in place beside the problem.
                problem_ = usage_problem(figures.error());
                emit changed();
            }
        });
}
