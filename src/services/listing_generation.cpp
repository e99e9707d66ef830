#include "services/listing_generation.h"

#include "catalog/listing_fields.h"
#include "foundation/console.h"
#include "services/gemini_client.h"
#include "services/google_reply.h"
#include "store/artwork/artwork.h"

#include <QFile>
#include <QMimeDatabase>
#include <QStringList>

#include <array>

using namespace Qt::StringLiterals;

namespace {

/// Returns the path of the first element that is missing on the way to the generated text, such as "content/parts";
/// empty if the text exists.
QString missing_element(const Json& answer) {
    constexpr std::array PATHS{"/content", "/content/parts", "/content/parts/0", "/content/parts/0/text"};
    for (const char* const path : PATHS)
        if (reply::value_at(answer, std::string("/candidates/0") + path).is_null()) return QLatin1StringView(path + 1);
    return {};
}

ServiceError api_error(const http::Response& response) {
    const TaskError error = GeminiClient::error_from(response).error();
    if (error.kind == TaskError::ServiceFailure || error.kind == TaskError::BadRequest)
        return {error.kind, u"API Error %1: "_s.arg(response.status) + google_reply::reason(response)};
    return {error.kind, with_reason(error)};
}

/// Returns the first part of the text that the model generated. Throws a ServiceError if there is none.
QString generated_text(const http::Response& response) {
    if (response.status != 200) throw api_error(response);
    const Json answer = reply::parse(response);
    if (reply::value_at(answer, "/candidates/0").is_null()) {
        const QString reason = json::to_text(reply::value_at(answer, "/promptFeedback/blockReason"));
        throw ServiceError(TaskError::ServiceFailure,
                           u"No content generated. The prompt may have been blocked. Reason: "_s +
                               (reason.isEmpty() ? u"Unknown reason"_s : reason));
    }
    if (const QString missing = missing_element(answer); !missing.isEmpty())
        throw ServiceError(TaskError::ServiceFailure,
                           with_reason(u"Could not parse API response: \"%1\" is missing."_s.arg(missing),
                                       json::to_text(reply::value_at(answer, "/candidates/0/finishReason"))));
    return json::to_text(reply::value_at(answer, "/candidates/0/content/parts/0/text"));
}

QString generation_error(const TaskError& error) {
    if (is_connection_failure(error.kind)) return u"Network error after multiple retries: "_s + error.message;
    const bool is_unexpected = error.kind == TaskError::Unexpected || error.kind == TaskError::File ||
                               error.kind == TaskError::InvalidResponse;
    return is_unexpected ? u"An unexpected error occurred: "_s + error.message : error.message;
}

/// Returns a request body with the prompt and the unmodified artwork file.
QByteArray request_body(const QString& image_path) {
    QFile image(image_path);
    if (QString reason; !artwork::open(image, &reason))
        throw TaskFailure(TaskError::File, u"The image file cannot be read: "_s + reason);
    const QString type = QMimeDatabase().mimeTypeForFile(image_path, QMimeDatabase::MatchExtension).name();

    Json parts = Json::array({Json::object(), Json::object()});
    parts[0]["text"] = json::from_text(listing_generation::prompt());
    parts[1]["inline_data"]["mime_type"] = json::from_text(type);
    parts[1]["inline_data"]["data"] = image.readAll().toBase64().toStdString();
    return GeminiClient::request_body(std::move(parts));
}

/// Returns the name of the field with this label, such as "Title" for "Title (EN)"; empty if there is none.
QString field_of_label(const QString& label) {
    for (const Field field : FIELDS)
        if (label == field_name(field) + " (EN)"_L1) return field_name(field);
    return {};
}

/// Returns whether the text before a colon is a field's label, such as "Title (EN)", and not part of a description that
/// contains a colon.
bool is_field_label(const QString& label) { return label.endsWith("(EN)"_L1, Qt::CaseInsensitive); }

/// Returns `text` and `line`, separated by a line break in the description and by a space in other fields.
QString with_next_line(const QString& field, const QString& text, const QString& line) {
    if (text.isEmpty() || line.isEmpty()) return text + line;
    return text + (field == "Description"_L1 ? u'\n' : u' ') + line;
}

/// Describes the output that read_fields() can read, such as "Title (EN): [The generated title text here]".
QString output_format() {
    QString lines;
    for (const ListingField& field : LISTING_FIELDS) {
        const QString name = field_name(field.field);
        lines += u"%1 (EN): [The generated %2 text here]\n"_s.arg(name, name.toLower());
    }
    return lines;
}

}  // namespace

namespace listing_generation {

const QString& prompt() {
    static const QString text =
        uR"(You are an Amazon Divav SEO expert. Analyze the image, extract its niche, text, and style, then create a fully optimized listing.
STRICT RULES:
- Your response must ONLY contain the %1 required fields in the specified format. Do not add any extra text, explanations, or introductions.
- CRITICAL: Use a colon ':' as a separator between the field name and its content.
- Do NOT use these forbidden characters in the content: ; - – / | • →
- Do NOT mention product types (e.g., T-shirt, hoodie, apparel).
- Do not duplicate keywords between the Brand and Title fields.
- Respect character limits: Brand (≤50), Title (≤60), Bullets (≤256), Description (≤2000).
- Brand & Title: Use different sets of high-volume, niche-specific keywords.
- Bullets: Focus on audience, emotions, occasions, and giftability.
- Description: Use storytelling, lifestyle context, and long-tail keywords.
OUTPUT FORMAT:
)"_s.arg(std::size(LISTING_FIELDS)) +
        output_format();
    return text;
}

OrderedMap<QString> generate_texts(const QString& key, const QString& model, const QString& image_path) {
    return with_user_message(generation_error, [&] {
        const http::Response response = GeminiClient(key).generate_content(
            model, request_body(image_path),
            [](const QString& notice) { console::print(u"[Listing Generator] "_s + notice); });
        if (response.status != 200)
            console::print(u"[Listing Generator] API Error Response: "_s + QString::fromUtf8(response.body));
        return read_fields(generated_text(response));
    });
}

OrderedMap<QString> read_fields(const QString& generated_text) {
    OrderedMap<QString> collected;
    QString current;
    for (const QString& line : generated_text.split(u'\n')) {
        if (line.trimmed().startsWith("```"_L1)) continue;  // the model may wrap its output in a code fence
        const qsizetype colon = line.indexOf(u':');
        const QString label = line.left(colon).trimmed();
        if (colon < 0 || (current == "Description"_L1 && !is_field_label(label))) {
            if (!current.isEmpty())
                collected.set(current, with_next_line(current, collected.value(current), line.trimmed()));
            continue;
        }
        const QString field = field_of_label(label);
        if (field.isEmpty()) continue;
        current = field;
        collected.set(field, line.mid(colon + 1).trimmed());
    }
    OrderedMap<QString> fields;
    for (const auto& [field, text] : collected)
        if (!text.isEmpty()) fields.set(field, text);
    return fields;
}

}  // namespace listing_generation
