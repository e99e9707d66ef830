/*
 * Translates a listing's texts into each target language, with one request per language, one after
 * the other. execute() gathers the results in a local map and returns a closure that emits them,
 * so an exception from a request discards the languages already done and no partial result is
 * reported.
 */
#include "services/deepl_translator_runnable.h"

#include "services/deepl_client.h"

using namespace Qt::StringLiterals;

namespace {

// Maps "de" to "DE" and "en" to "EN-US", but keeps the region of a code such as "en-gb", which
// becomes "EN-GB".
QString target_code(const QString& language) {
    const QString code = language.toUpper();
    return code == "EN"_L1 ? u"EN-US"_s : code;  // as a target, English must name its country
}

QString explanation(const TaskError& error) {
    if (error.kind == TaskError::KeyRefused)
        return with_reason(u"Authentication failed. Check API Key."_s, error.words);
    if (error.kind == TaskError::UnreadableReply || error.kind == TaskError::Unexpected)
        return u"An unexpected error occurred: "_s + error.message;
    return u"DeepL API Error: "_s + with_reason(error);
}

}  // namespace

DeepLTranslatorRunnable::DeepLTranslatorRunnable(const QString& api_key, const QString& source_lang_code,
                                                 const OrderedMap<QString>& texts_to_translate,
                                                 const OrderedMap<QString>& target_langs,
                                                 std::shared_ptr<DeepLSignals> signal_holder)
    : api_key_(api_key),
      source_lang_code_(source_lang_code),
      texts_(texts_to_translate),
      target_langs_(target_langs),
      signal_holder_(std::move(signal_holder)) {}

BackgroundTask::Report DeepLTranslatorRunnable::execute() {
    QStringList sent;
    for (const auto& [field, text] : texts_) sent.append(text);

    DeepLClient deepl(api_key_);
    Translations translations;
    for (const QString& language : target_langs_.keys()) {
        const QStringList translated = deepl.translate(sent, source_lang_code_.toUpper(), target_code(language));
        OrderedMap<QString> texts;
        // translate() returns exactly as many texts as were sent, in the same order, so index i is
        // in range and belongs to the i-th field.
        for (qsizetype i = 0; i < translated.size(); ++i) texts.set(texts_.keys()[i], translated[i]);
        // Keyed by the caller's own code, such as "en", not by the "EN-US" sent to DeepL.
        translations.set(language, texts);
    }
    return [this, translations] { emit signal_holder_->finished(translations); };
}

BackgroundTask::Report DeepLTranslatorRunnable::failure(const TaskError& error) {
    const QString message = explanation(error);
    return [this, message] { emit signal_holder_->error(message); };
}
