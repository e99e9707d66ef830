#include "services/deepl_usage.h"

#include "foundation/background_task.h"
#include "foundation/clock.h"

#include <utility>

using namespace Qt::StringLiterals;

namespace {

QString usage_problem(const TaskError& error) {
    if (error.kind == TaskError::KeyRefused) return u"Authentication failed: "_s + with_reason(error);
    if (is_connection_failure(error.kind)) return u"Network error: "_s + error.message;
    return u"An unexpected error occurred: "_s + with_reason(error);
}

}  // namespace

void DeepLUsage::refresh() {
    turn_to_stored_key();
    if (is_asking_)
        is_wanted_again_ = true;
    else if (!key_.isEmpty())
        ask();
    emit changed();
}

void DeepLUsage::take(const UsageData& figures) {
    turn_to_stored_key();
    figures_ = figures;
    time_of_figures_ = clock_time::local_now().time();
    problem_.clear();
    emit changed();
}

void DeepLUsage::turn_to_stored_key() {
    const QString key = keys_.read(ServiceKey::DeepL);
    if (key == key_) return;
    key_ = key;
    figures_.reset();
    problem_.clear();
}

void DeepLUsage::ask() {
    is_asking_ = true;
    run_in_background(
        pools::files(), this, [key = key_] { return DeepLClient(key).usage(); },
        [this, asked_key = key_](const TaskResult<UsageData>& figures) {
            is_asking_ = false;
            const bool is_outdated =
                std::exchange(is_wanted_again_, false) || asked_key != keys_.read(ServiceKey::DeepL);
            if (is_outdated) return refresh();
            if (figures) return take(*figures);
            problem_ = usage_problem(figures.error());
            emit changed();
        });
}
