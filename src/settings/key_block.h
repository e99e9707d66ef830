#pragma once

#include "foundation/background_task.h"
#include "settings/secret_block.h"

#include <memory>

/// Base class of settings blocks with an API key, which is stored only after the service has accepted it.
class KeyBlock : public SecretBlock {
    Q_OBJECT

protected:
    KeyBlock(QSettings& settings, ServiceKeys& keys, const Heading& heading, QSize size, StatusLine* status_line);

    void add_button_row();

    /// Shows `notice` and asks the service to verify the input by running `work` in the background. Then calls
    /// `on_finished` with the result, unless a newer check or abandon_check() has discarded it.
    template <typename Work, typename OnFinished>
    void check(const QString& notice, Work work, OnFinished on_finished) {
        begin_check(notice);
        run_in_background(pools::files(), check_context_.get(), std::move(work),
                          [this, on_finished](const TaskResultOf<Work>& result) {
                              end_check();
                              on_finished(result);
                          });
    }
    void abandon_check();

    void show_input_error(const QString& message, SecretField* field, std::chrono::milliseconds time = {});
    bool store_key(ServiceKey key, const QString& text);  ///< returns false and shows the reason if storing fails

    ServiceKeys& keys_;

private:
    void begin_check(const QString& notice);
    void end_check();

    std::unique_ptr<QObject> check_context_;  ///< receiver of the check's result; deleting it discards the result
};
