#pragma once

#include "foundation/background_task.h"
#include "foundation/http_client.h"

enum class SearchField { Key, Engine };

class SearchValidatorSignals : public QObject {
    Q_OBJECT

signals:
    void validation_finished(bool valid, const QString& message, SearchField to_correct);
};

/// Tries a custom-search key and the id of a search engine with one small search.
class SearchApiRunnable : public BackgroundTask {
public:
    SearchApiRunnable(const QString& api_key, const QString& cx) : api_key_(api_key), cx_(cx) {}

    const std::shared_ptr<SearchValidatorSignals> signal_holder = make_signals<SearchValidatorSignals>();

protected:
    Report execute() override;
    Report failure(const TaskError& error) override;

private:
    Report refusal(const http::Response& response) const;
    Report verdict(bool valid, const QString& message, SearchField to_correct = SearchField::Key) const;

    const QString api_key_;
    const QString cx_;
};
