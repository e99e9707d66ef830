#pragma once

#include <QObject>
#include <QSettings>
#include <QTimer>

/// Looks after settings whose file another program held at the start. The defaults stand in for them until the file can
/// be read; then what it holds comes in, except for what was changed meanwhile.
class LateSettings : public QObject {
    Q_OBJECT

public:
    explicit LateSettings(QSettings& settings);

    bool are_awaited() const { return timer_.isActive(); }

signals:
    void arrived();  ///< once, and never when they were there from the start

private:
    void look_again();

    QSettings& settings_;
    QTimer timer_;
};
