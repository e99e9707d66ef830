#include "services/listing_generator_runnable.h"

#include "foundation/console.h"
#include "foundation/files.h"
#include "services/gemini_client.h"
#include "services/listing_generation.h"

#include <QFile>
#include <QMimeDatabase>

using namespace Qt::StringLiterals;

namespace {

/// The prompt and the artwork as it is on the disk.
QByteArray content(const QString& image_path) {
    QFile image(image_path);
    if (!files::open_to_read(image))
        throw std::runtime_error("The image file cannot be read: " + image.errorString().toStdString());
    const QString type = QMimeDatabase().mimeTypeForFile(image_path, QMimeDatabase::MatchExtension).name();

    Json parts = Json::array({Json::object(), Json::object()});
    parts[0]["text"] = json::from_text(listing_generation::prompt());
    parts[1]["inline_data"]["mime_type"] = json::from_text(type);
    parts[1]["inline_data"]["data"] = image.readAll().toBase64().toStdString();
    return GeminiClient::content(std::move(parts));
}

}  // namespace

ListingGeneratorRunnable::ListingGeneratorRunnable(const QString& api_key, const QString& model,
                                                   const QString& image_path,
                                                   std::shared_ptr<ListingGeneratorSignals> signal_holder)
    : api_key_(api_key), model_(model), image_path_(image_path), signal_holder_(std::move(signal_holder)) {}

BackgroundTask::Report ListingGeneratorRunnable::execute() {
    const http::Response response = GeminiClient(api_key_).generate_content(
        model_, content(image_path_),
        [](const QString& notice) { console::print(u"[Listing Generator] "_s + notice); });
    if (response.status != 200)
        console::print(u"[Listing Generator] API Error Response: "_s + QString::fromUtf8(response.body));
    const listing_generation::Outcome outcome = listing_generation::read_reply(response);
    if (outcome.success) return [this, text = outcome.text] { emit signal_holder_->finished(text); };
    return [this, message = without_key(outcome.text, api_key_)] { emit signal_holder_->error(message); };
}

BackgroundTask::Report ListingGeneratorRunnable::failure(const TaskError& error) {
    const bool is_connection = is_connection_failure(error.kind);
    const QString message =
        (is_connection ? u"Network error after multiple retries: "_s : u"An unexpected error occurred: "_s) +
        error.message;
    return [this, message] { emit signal_holder_->error(message); };
}
