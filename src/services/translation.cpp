#include "services/translation.h"

#include "catalog/languages.h"
#include "catalog/listing_fields.h"
#include "services/deepl_client.h"
#include "services/gemini_client.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

ServiceError no_translations(const QString& reason = {}) {
    return {TaskError::InvalidResponse, u"The response contains no translations."_s, reason};
}

/// Returns why the model generated no text; may be empty.
QString empty_output_reason(const Json& answer) {
    const QString blocked = json::to_text(reply::value_at(answer, "/promptFeedback/blockReason"));
    return blocked.isEmpty() ? json::to_text(reply::value_at(answer, "/candidates/0/finishReason")) : blocked;
}

/// Returns the JSON object that the model generated, without the code fence that may surround it.
Json generated_object(const http::Response& response) {
    const Json answer = reply::parse(response);
    std::string written;
    for (const Json& part : reply::value_at(answer, "/candidates/0/content/parts")) {
        const Json text = reply::value_at(part, "/text");
        if (text.is_string()) written += text.get_ref<const std::string&>();
    }
    if (written.empty()) throw no_translations(empty_output_reason(answer));
    const QString text = QString::fromStdString(written).remove("```json"_L1).remove("```"_L1).trimmed();
    Json object = json::try_parse(text.toUtf8());
    if (!object.is_object()) throw no_translations();
    return object;
}

/// Returns the translated texts of one language by field name. Ignores values that are not strings. Also ignores
/// empty translations, which would erase the listing's texts, unless the text that was sent is blank, too.
OrderedMap<QString> translated_texts(const Json& language, const OrderedMap<QString>& sent) {
    if (!language.is_object()) throw no_translations();
    OrderedMap<QString> texts;
    for (const auto& [key, value] : language.items()) {
        const QString field = QString::fromStdString(key);
        const QString text = json::to_text(value);
        const bool is_lost = text.trimmed().isEmpty() && !sent.value(field).trimmed().isEmpty();
        if (value.is_string() && !is_lost) texts.set(field, text);
    }
    return texts;
}

/// Adds the translations in the response to `translations`. Throws if one of them is invalid, but keeps those that were
/// added before it.
void read_reply(const http::Response& response, const OrderedMap<QString>& sent, const OrderedMap<QString>& targets,
                Translations& translations) {
    if (response.status != 200) throw GeminiClient::error_from(response);
    const Json generated = generated_object(response);
    for (const auto& [key, texts] : generated.items()) {
        const QString language = QString::fromStdString(key);
        if (targets.contains(language)) translations.set(language, translated_texts(texts, sent));
    }
}

/// Returns the names of all fields as a list, such as "'Brand', 'Title', and 'Description'".
QString quoted_field_names() {
    QStringList names;
    for (const ListingField& field : LISTING_FIELDS) names.append(u'\'' + field_name(field.field) + u'\'');
    names.last().prepend("and "_L1);
    return names.join(u", "_s);
}

QString deepl_problem(const TaskError& error) {
    if (error.kind == TaskError::KeyRejected)
        return with_reason(u"Authentication failed. Check API Key."_s, error.raw_message);
    if (error.kind == TaskError::InvalidResponse || error.kind == TaskError::Unexpected)
        return u"An unexpected error occurred: "_s + error.message;
    return u"DeepL API Error: "_s + with_reason(error);
}

QString deepl_target(const QString& language) {
    const QString code = language.toUpper();
    return code == "EN"_L1 ? u"EN-US"_s : code;  // DeepL expects a regional variant if English is the target
}

}  // namespace

namespace translation {

OrderedMap<QString> targets(QStringView source_code) {
    OrderedMap<QString> targets;
    for (const auto& [code, name] : languages::LANGUAGES_MAPPING())
        if (code != source_code) targets.set(code, name);
    return targets;
}

QString prompt(const QString& source_language, const OrderedMap<QString>& texts, const OrderedMap<QString>& targets) {
    QStringList names;
    QStringList codes;
    for (const auto& [code, name] : targets) {
        names.append(name);
        codes.append(u'\'' + code + u'\'');
    }
    Json data = Json::object();
    for (const auto& [field, text] : texts) data[field.toStdString()] = json::from_text(text);

    return QStringList{
        u"You are a professional translator for e-commerce listings."_s,
        u"Translate the following "_s + source_language + u" source data into all of the following languages: "_s +
            names.join(u", "_s) + u'.',
        u"Return a single JSON object. The keys of this object must be the language codes: "_s + codes.join(u", "_s) +
            u'.',
        u"The value for each language key must be another JSON object containing the translated "_s +
            quoted_field_names() + u'.',
        u"Your response must be ONLY the raw JSON object, with no extra text, explanations, or markdown formatting."_s,
        QString(),
        u"Source Data ("_s + source_language + u"):"_s,
        QString::fromStdString(data.dump(2)),
    }
        .join(u'\n');
}

QStringList missing_languages(const OrderedMap<QString>& targets, const OrderedMap<QString>& sent,
                              const Translations& received) {
    QStringList names;
    for (const auto& [code, name] : targets) {
        const OrderedMap<QString> texts = received.value(code);
        const bool is_complete = std::all_of(sent.begin(), sent.end(), [&](const auto& entry) {
            return entry.second.trimmed().isEmpty() || !texts.value(entry.first).trimmed().isEmpty();
        });
        if (!is_complete) names.append(name);
    }
    return names;
}

GeminiResult translate_with_gemini(const QString& key, const QString& model, const QString& source_code,
                                   const OrderedMap<QString>& texts) {
    GeminiResult result;
    try {
        const OrderedMap<QString> others = targets(source_code);
        Json parts = Json::array({Json::object()});
        parts[0]["text"] = json::from_text(prompt(languages::LANGUAGES_MAPPING().value(source_code), texts, others));
        read_reply(GeminiClient(key).generate_content(model, GeminiClient::request_body(std::move(parts))), texts,
                   others, result.translations);
    } catch (...) {
        result.failure = current_task_error();
    }
    return result;
}

Translations translate_with_deepl(const QString& key, const QString& source_code, const OrderedMap<QString>& texts) {
    QStringList sent;
    for (const auto& [field, text] : texts) sent.append(text);
    return with_user_message(deepl_problem, [&] {
        DeepLClient deepl(key);
        Translations translations;
        for (const QString& language : targets(source_code).keys()) {
            const QStringList translated = deepl.translate(sent, source_code.toUpper(), deepl_target(language));
            OrderedMap<QString> target_texts;
            for (qsizetype i = 0; i < translated.size(); ++i) target_texts.set(texts.keys()[i], translated[i]);
            translations.set(language, target_texts);
        }
        return translations;
    });
}

}  // namespace translation
