#include "services/deepl_usage.h"

#include "foundation/clock.h"
#include "foundation/task_pools.h"
#include "services/deepl_usage_worker.h"

#include <utility>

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
    auto* const task = new DeepLUsageWorker(key_);
    connect(task->signal_holder.get(), &DeepLUsageSignals::finished, this,
            [this, asked_key = key_](bool, const std::optional<UsageData>& figures, const QString& message) {
                is_asking_ = false;
                const bool is_outdated =
                    std::exchange(is_wanted_again_, false) || asked_key != keys_.read(ServiceKey::DeepL);
                if (is_outdated) return refresh();
                if (figures) return take(*figures);
                problem_ = message;
                emit changed();
            });
    pools::files().start(task);
}
