/*
 * Declares a background task that checks a key and reports a verdict, a message and a list of
 * models through one signal.
 */
#pragma once

#include "foundation/background_task.h"

#include <QStringList>

class ValidatorSignals : public QObject {
    Q_OBJECT

signals:
    void validation_finished(bool valid, const QString& message, const QStringList& models);
};

/// Tries a Gemini key by asking for the models that it may use.
class ApiRunnable : public BackgroundTask {
public:
    explicit ApiRunnable(const QString& api_key) : api_key_(api_key) {}

    // Connect to it before the task starts; a Qt signal does not reach slots connected later.
    const std::shared_ptr<ValidatorSignals> signal_holder = make_signals<ValidatorSignals>();

protected:
    Report execute() override;
    Report failure(const TaskError& error) override;

private:
    Report verdict(bool valid, const QString& message, const QStringList& models = {}) const;

    const QString api_key_;
};
