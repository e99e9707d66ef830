#pragma once

#include "foundation/background_task.h"

class ListingGeneratorSignals : public QObject {
    Q_OBJECT

signals:
    void finished(const QString& generated_text);
    void error(const QString& message);
};

/// Has Gemini write the English listing texts for an artwork.
class ListingGeneratorRunnable : public BackgroundTask {
public:
    ListingGeneratorRunnable(const QString& api_key, const QString& model, const QString& image_path,
                             std::shared_ptr<ListingGeneratorSignals> signal_holder);

protected:
    Report execute() override;
    Report failure(const TaskError& error) override;

private:
    const QString api_key_;
    const QString model_;
    const QString image_path_;
    const std::shared_ptr<ListingGeneratorSignals> signal_holder_;
};
