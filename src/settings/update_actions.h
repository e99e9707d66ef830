#pragma once

#include "foundation/task_result.h"
#include "services/update_check.h"

#include <QSettings>
#include <QTime>

/// Checks for updates shortly after the program has started and when the user requests it.
class UpdateActions : public QObject {
    Q_OBJECT

public:
    struct Status {
        QString text;
        QString color = {};  ///< empty for the default color
        QString tooltip = {};
    };

    UpdateActions(QSettings& settings, QWidget* page);

    bool can_check() const;  ///< whether an update server is configured and no manual check is running
    /// Starts a check unless one is already running. A silent check doesn't offer a version that the user has skipped,
    /// unless the user requests a check before it has finished.
    void check_for_updates(bool silent);

    const Status& status() const { return status_; }
    bool is_manual_check_running() const { return is_manual_check_ && is_checking_; }
    QTime last_check() const { return last_check_; }  ///< null if no check has finished since the program started

signals:
    void changed();

private:
    void finish(const TaskResult<std::optional<Update>>& result);
    void on_update_available(const Update& update);
    void show_result(const Status& status);

    QSettings& settings_;
    QWidget* const page_;
    bool is_checking_ = false;
    bool is_manual_check_ = false;
    Status status_;
    QTime last_check_;
};
