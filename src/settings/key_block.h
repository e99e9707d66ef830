#pragma once

#include "foundation/background_task.h"
#include "foundation/task_pools.h"
#include "settings/secret_block.h"

#include <memory>

/// A block whose key is stored once its service has accepted it.
class KeyBlock : public SecretBlock {
    Q_OBJECT

protected:
    KeyBlock(QSettings& settings, ServiceKeys& keys, const Heading& heading, QSize size, StatusLine* status_line);

    void add_button_row();

    /// Starts a task that checks what the user entered. Only the latest check is heard.
    template <typename Task, typename Signal, typename Answer>
    void check(Task* task, Signal signal, const QString& notice, Answer answer) {
        begin_check(notice);
        connect(task->signal_holder.get(), signal, listener_.get(), [this, answer](auto&&... verdict) {
            end_check();
            answer(verdict...);
        });
        pools::files().start(task);
    }
    void abandon_check();

    void refuse(const QString& message, SecretField* field, std::chrono::milliseconds time = {});
    bool store_key(ServiceKey key, const QString& text);  ///< says why when it fails

    ServiceKeys& keys_;

private:
    void begin_check(const QString& notice);
    void end_check();

    std::unique_ptr<QObject> listener_;
};
