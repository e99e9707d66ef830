#pragma once

#include "foundation/background_task.h"
#include "foundation/ordered_map.h"

class WorkerSignals : public QObject {
    Q_OBJECT

signals:
    void result(const QString& language_code, const OrderedMap<QString>& translations);  ///< by field name
    void error(const QString& language_code, const TaskError& failure);
    void finished();  ///< after everything else
};

/// Has Gemini translate the texts of one listing into all target languages with one request. A failure is reported
/// once for every target language.
class RunnableWorker : public BackgroundTask {
public:
    /// Languages are given by name, the targets by code and name.
    RunnableWorker(const QString& api_key, const QString& source_lang_name,
                   const OrderedMap<QString>& data_to_translate, const OrderedMap<QString>& target_languages,
                   const QString& model_name);

    const std::shared_ptr<WorkerSignals> signal_holder = make_signals<WorkerSignals>();

protected:
    Report execute() override;
    Report failure(const TaskError& error) override;

private:
    void emit_results() const;

    const QString api_key_;
    const QString source_lang_name_;
    const OrderedMap<QString> data_to_translate_;
    const OrderedMap<QString> target_languages_;
    const QString model_name_;
    OrderedMap<OrderedMap<QString>> results_;
};
