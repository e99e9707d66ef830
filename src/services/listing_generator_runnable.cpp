#include "services/listing_generator_runnable.h"

#include "foundation/console.h"
#include "foundation/task_pools.h"
#include "services/gemini_client.h"
#include "services/listing_generation.h"

#include <QFile>
#include <QMimeDatabase>

#include <condition_variable>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

constexpr int MAX_RETRIES = 3;

/// The prompt and the artwork as it is on the disk.
QByteArray content(const QString& image_path) {
    QFile image(image_path);
    if (!image.open(QIODevice::ReadOnly))
        throw std::runtime_error("The image file cannot be read: " + image.errorString().toStdString());
    const QString type = QMimeDatabase().mimeTypeForFile(image_path, QMimeDatabase::MatchExtension).name();

    Json parts = Json::array({Json::object(), Json::object()});
    parts[0]["text"] = json::from_text(listing_generation::prompt());
    parts[1]["inline_data"]["mime_type"] = json::from_text(type);
    parts[1]["inline_data"]["data"] = image.readAll().toBase64().toStdString();
    return GeminiClient::content(std::move(parts));
}

/// Waits, but never longer than the program lives.
void pause(std::chrono::seconds duration) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any end;
    end.wait_for(lock, pools::shutdown_token(), duration, [] { return false; });
}

}  // namespace

ListingGeneratorRunnable::ListingGeneratorRunnable(const QString& api_key, const QString& model,
                                                   const QString& image_path,
                                                   std::shared_ptr<ListingGeneratorSignals> signal_holder)
    : api_key_(api_key), model_(model), image_path_(image_path), signal_holder_(std::move(signal_holder)) {}

http::Response ListingGeneratorRunnable::request_with_retries(const QByteArray& content) const {
    GeminiClient gemini(api_key_);
    for (int attempt = 0;; ++attempt) {
        const auto is_last = [attempt] {
            return attempt + 1 == MAX_RETRIES || pools::shutdown_token().stop_requested();
        };
        const std::chrono::seconds wait(1 << attempt);
        QString trouble;
        try {
            http::Response response = gemini.generate_content(model_, content);
            if (response.status != 503 || is_last()) return response;
            trouble = u"API overloaded (503)."_s;
        } catch (const ServiceError& error) {
            if (is_last())
                throw ServiceError(failure_kind::NETWORK,
                                   u"Network error after multiple retries: "_s + error.error().message);
            trouble = u"Network error: "_s + error.error().message;
        }
        console::print(
            u"[Listing Generator] %1 Retrying in %2 second(s)..."_s.arg(trouble, QString::number(wait.count())));
        pause(wait);
    }
}

BackgroundTask::Report ListingGeneratorRunnable::execute() {
    const http::Response response = request_with_retries(content(image_path_));
    if (response.status != 200)
        console::print(u"[Listing Generator] API Error Response: "_s + QString::fromUtf8(response.body));
    const listing_generation::Outcome outcome = listing_generation::read_reply(response);
    if (outcome.success) return [this, text = outcome.text] { emit signal_holder_->finished(text); };
    return [this, message = without_key(outcome.text, api_key_)] { emit signal_holder_->error(message); };
}

BackgroundTask::Report ListingGeneratorRunnable::failure(const TaskError& error) {
    const bool complete = error.kind == failure_kind::NETWORK;
    const QString message = complete ? error.message : u"An unexpected error occurred: "_s + error.message;
    return [this, message] { emit signal_holder_->error(message); };
}
