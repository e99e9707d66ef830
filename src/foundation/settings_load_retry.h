#pragma once

#include <QObject>
#include <QSettings>
#include <QTimer>

/// Retries loading a settings file that was locked at start-up. Default values apply until the file has been loaded.
/// Values that the user changes in the meantime override those in the file.
class SettingsLoadRetry : public QObject {
    Q_OBJECT

public:
    explicit SettingsLoadRetry(QSettings& settings);

    bool is_pending() const { return timer_.isActive(); }

signals:
    void loaded();  ///< emitted when a retry succeeds; never emitted if the file was readable at start-up

private:
    void retry();

    QSettings& settings_;
    QTimer timer_;
};
