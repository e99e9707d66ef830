#pragma once

#include "foundation/background_task.h"
#include "settings/secret_block.h"

#include <memory>

/// A block whose key is stored once its service has accepted it.
class KeyBlock : public SecretBlock {
    Q_OBJECT

protected:
    KeyBlock(QSettings& settings, ServiceKeys& keys, const Heading& heading, QSize size, StatusLine* status_line);

    void add_button_row();

    /// Has the service check what the user entered. Only the latest check is heard.
    template <typename Work, typename Answer>
    void check(const QString& notice, Work work, Answer answer) {
        begin_check(notice);
        run_in_background(pools::files(), listener_.get(), std::move(work), [this, answer](const EndOf<Work>& end) {
            end_check();
            answer(end);
        });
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
