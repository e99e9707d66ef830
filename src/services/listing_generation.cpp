#include "services/listing_generation.h"

#include "services/gemini_client.h"
#include "services/google_reply.h"

#include <QStringList>

#include <array>

using namespace Qt::StringLiterals;

namespace {

/// The first part of the way to the generated text that the answer lacks; empty when all are there.
QString missing_part(const Json& answer) {
    constexpr std::array WAY{"/content", "/content/parts", "/content/parts/0", "/content/parts/0/text"};
    for (const char* const step : WAY)
        if (reply::part(answer, std::string("/candidates/0") + step).is_null()) return QLatin1StringView(step + 1);
    return {};
}

QString tidied(const QString& text) {
    QStringList lines;
    for (const QString& line : text.trimmed().split(u'\n')) {
        const qsizetype colon = line.indexOf(u':');
        if (colon >= 0)
            lines.append(line.left(colon).trimmed() + u':' + line.mid(colon + 1).trimmed());
        else if (!line.trimmed().isEmpty())
            lines.append(line.trimmed());
    }
    return lines.join(u'\n');
}

QString refusal(const http::Response& response) {
    const TaskError error = GeminiClient::refusal(response).error();
    if (error.kind == TaskError::ServiceTrouble || error.kind == TaskError::BadRequest)
        return u"API Error %1: "_s.arg(response.status) + google_reply::reason(response);
    return with_reason(error);
}

QString field_of_label(const QString& label) {
    static const OrderedMap<QString> fields{{u"Brand (EN)"_s, u"Brand"_s},
                                            {u"Title (EN)"_s, u"Title"_s},
                                            {u"Bullet 1 (EN)"_s, u"Bullet 1"_s},
                                            {u"Bullet 2 (EN)"_s, u"Bullet 2"_s},
                                            {u"Description (EN)"_s, u"Description"_s}};
    return fields.value(label);
}

/// A text that goes on in the next line.
QString continued(const QString& field, const QString& text, const QString& line) {
    if (text.isEmpty() || line.isEmpty()) return text + line;
    return text + (field == "Description"_L1 ? u'\n' : u' ') + line;
}

}  // namespace

namespace listing_generation {

const QString& prompt() {
    static const QString text =
        uR"(You are an Amazon Divav SEO expert. Analyze the image, extract its niche, text, and style, then create a fully optimized listing.
STRICT RULES:
- Your response must ONLY contain the 5 required fields in the specified format. Do not add any extra text, explanations, or introductions.
- CRITICAL: Use a colon ':' as a separator between the field name and its content.
- Do NOT use these forbidden characters in the content: ; - – / | • →
- Do NOT mention product types (e.g., T-shirt, hoodie, apparel).
- Do not duplicate keywords between the Brand and Title fields.
- Respect character limits: Brand (≤50), Title (≤60), Bullets (≤256), Description (≤2000).
- Brand & Title: Use different sets of high-volume, niche-specific keywords.
- Bullets: Focus on audience, emotions, occasions, and giftability.
- Description: Use storytelling, lifestyle context, and long-tail keywords.
OUTPUT FORMAT:
Brand (EN): [The generated brand text here]
Title (EN): [The generated title text here]
Bullet 1 (EN): [The generated bullet 1 text here]
Bullet 2 (EN): [The generated bullet 2 text here]
Description (EN): [The generated description text here]
)"_s;
    return text;
}

Outcome read_reply(const http::Response& response) {
    if (response.status != 200) return {false, refusal(response)};
    const Json answer = reply::parse(response);
    if (reply::part(answer, "/candidates/0").is_null()) {
        const QString reason = json::to_text(reply::part(answer, "/promptFeedback/blockReason"));
        return {false, u"No content generated. The prompt may have been blocked. Reason: "_s +
                           (reason.isEmpty() ? u"Unknown reason"_s : reason)};
    }
    if (const QString missing = missing_part(answer); !missing.isEmpty())
        return {false, with_reason(u"Could not parse API response: \"%1\" is missing."_s.arg(missing),
                                   json::to_text(reply::part(answer, "/candidates/0/finishReason")))};
    return {true, tidied(json::to_text(reply::part(answer, "/candidates/0/content/parts/0/text")))};
}

OrderedMap<QString> read_fields(const QString& generated_text) {
    OrderedMap<QString> collected;
    QString current;
    for (const QString& line : generated_text.split(u'\n')) {
        if (line.trimmed().startsWith("```"_L1)) continue;  // a model may put its answer in a code fence
        const qsizetype colon = line.indexOf(u':');
        if (colon < 0) {
            if (!current.isEmpty())
                collected.set(current, continued(current, collected.value(current), line.trimmed()));
            continue;
        }
        const QString field = field_of_label(line.left(colon).trimmed());
        if (field.isEmpty()) continue;
        current = field;
        collected.set(field, line.mid(colon + 1).trimmed());
    }
    OrderedMap<QString> fields;
    for (const auto& [field, text] : collected)
        if (!text.isEmpty()) fields.set(field, text);
    return fields;
}

QString problem(const OrderedMap<QString>& fields, const QString& sent_image, const QString& current_image) {
    if (sent_image != current_image) return u"The image was changed in the meantime."_s;
    if (fields.empty()) return u"The reply contained no listing texts."_s;
    return {};
}

}  // namespace listing_generation
