#pragma once

#include "foundation/task_result.h"
#include "services/update_check.h"

#include <QSettings>
#include <QTime>

/// Looks for a newer version soon after the start, and whenever the user wants it.
class UpdateActions : public QObject {
    Q_OBJECT

public:
    struct Status {
        QString text;
        QString color = {};  ///< empty: the usual one
        QString tooltip = {};
    };

    UpdateActions(QSettings& settings, QWidget* page);

    bool can_check() const;               ///< there is somebody to ask, and no manual check runs
    void check_for_updates(bool silent);  ///< nothing while a check runs

    const Status& status() const { return status_; }
    bool is_manual_check_running() const { return is_manual_check_ && is_checking_; }
    QTime last_check() const { return last_check_; }  ///< since the start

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
