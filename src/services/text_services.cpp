#include "services/text_services.h"

#include "foundation/background_task.h"
#include "services/deepl_usage.h"
#include "services/listing_generation.h"
#include "services/service_error.h"
#include "services/service_settings.h"
#include "store/artwork/artwork.h"
#include "store/list/card_history.h"

#include <QPointer>
#include <QTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Message = Card::ServiceMessage;
using Request = Card::TextRequest;

namespace {

void say_briefly(Card& card, const Message& message) {
    card.set_service_message(message);
    auto* const end = new QTimer(&card);
    QObject::connect(end, &QTimer::timeout, &card, [&card] { card.set_service_message({}); });
    QObject::connect(&card, &Card::changed, end, [end](Card::Changes what) {
        if (what & Card::Services) end->deleteLater();  // it would wipe away the next message
    });
    end->start(5s);
}

/// By field name; empty when there is nothing to translate.
OrderedMap<QString> texts_of(const Card& card, int language) {
    OrderedMap<QString> texts;
    bool is_empty = true;
    for (const Field field : FIELDS) {
        const QString& text = card.text(language, field);
        texts.set(field_name(field), text);
        is_empty = is_empty && text.isEmpty();
    }
    return is_empty ? OrderedMap<QString>() : texts;
}

void put_texts(Card& card, const QString& language, const OrderedMap<QString>& texts) {
    for (const Field field : FIELDS)
        if (const auto text = texts.find(field_name(field))) card.set_text(language_index(language), field, *text);
}

QString told(Request request) {
    if (request == Request::Generation) return u"Texts generated in %1."_s;
    return request == Request::DeepLTranslation ? u"Texts translated with DeepL in %1."_s
                                                : u"Texts translated with AI in %1."_s;
}

/// `take` gets the card, if it is still there, and what the work has come to.
template <typename Work, typename Take>
void run(const pools::Place& place, QObject* receiver, Card& card, Work work, Take take) {
    run_in_background(place, receiver, std::move(work), [to = QPointer(&card), take](const EndOf<Work>& end) {
        if (to) take(*to, end);
    });
}

}  // namespace

void TextServices::ask(Card& card, Request request, int source) {
    switch (request) {
        case Request::Generation:
            return generate(card);
        case Request::GeminiTranslation:
            return translate_with_gemini(card, source);
        case Request::DeepLTranslation:
            return translate_with_deepl(card, source);
        case Request::None:
            return;
    }
}

int TextServices::begin(Card& card, Request request, const QString& message) {
    card.set_service_message({message});
    card.set_text_request(request);
    return history_.expect_texts();
}

/// The texts have come, but for those in the languages that are `missing`.
void TextServices::end_request(Card& card, int step, const Translations& texts, const QStringList& missing,
                               const QString& reason) {
    const QString what = told(card.text_request());
    card.set_text_request(Request::None);
    QList<int> languages;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        if (missing.contains(language_name(language)) && !card.has_new_texts(language)) languages.append(language);
    history_.take_texts(step, card, what, [&texts](Card& written) {
        for (const auto& [language, translated] : texts) put_texts(written, language, translated);
    });
    for (const int language : std::as_const(languages)) card.miss_texts(language, reason);
}

void TextServices::refuse(ServiceNotice notice) {
    notice.answers_click = true;
    emit noticed(notice);
}

// --- Texts from the artwork ------------------------------------------------------------------------------------------

void TextServices::generate(Card& card) {
    const QString image = card.record().image_path;
    const int step = begin(card, Request::Generation, u"Generating listing with AI..."_s);
    run(
        pools::folder_of(image), this, card, [image] { return artwork::is_file(image); },
        [this, image, step](Card& of, const TaskResult<bool>& exists) {
            const bool is_there = exists && *exists;
            const QString key = is_there ? keys_.read(ServiceKey::Gemini) : QString();
            if (!key.isEmpty()) return write_texts(of, key, image, step);
            const QString problem =
                is_there ? u"API Key Missing in Settings."_s : u"Image path is invalid or not found."_s;
            end_request(of, step, {}, {language_name(ENGLISH)}, problem);
            say_briefly(of, {problem, Message::Failure});
        });
}

void TextServices::write_texts(Card& card, const QString& key, const QString& image, int step) {
    const QString chosen = GEMINI_MODEL.read(settings_);
    const QString model = chosen.isEmpty() ? QString(DEFAULT_GEMINI_MODEL) : chosen;
    run(
        pools::tasks(), this, card, [=] { return listing_generation::write_texts(key, model, image); },
        [this, image, step](Card& of, const TaskResult<OrderedMap<QString>>& texts) {
            const QString problem = !texts                            ? texts.error().message
                                    : image != of.record().image_path ? u"The image was changed in the meantime."_s
                                    : texts->empty()                  ? u"The reply contained no listing texts."_s
                                                                      : QString();
            if (!problem.isEmpty()) {
                end_request(of, step, {}, {language_name(ENGLISH)}, problem);
                return of.set_service_message({u"Error: "_s + problem, Message::Failure});
            }
            end_request(of, step, {{language_code(ENGLISH), *texts}});
            say_briefly(of, {u"Listing Generated Successfully!"_s, Message::Success});
        });
}

// --- Translation by Gemini -------------------------------------------------------------------------------------------

void TextServices::translate_with_gemini(Card& card, int source) {
    const QString key = keys_.read(ServiceKey::Gemini);
    const QString model = GEMINI_MODEL.read(settings_);
    const OrderedMap<QString> texts = texts_of(card, source);
    if (key.isEmpty())
        return refuse({.title = u"API Key Missing"_s,
                       .message = u"Please set your Gemini API key in the Settings page."_s,
                       .is_warning = true});
    if (model.isEmpty())
        return refuse({.title = u"Model Not Selected"_s,
                       .message = u"Please select a translation model in the Settings page."_s,
                       .is_warning = true});
    if (texts.empty())
        return refuse({.title = u"Empty Source Fields"_s,
                       .message = u"There is no text in the source language fields to translate"_s});

    const int step = begin(card, Request::GeminiTranslation, u"Translating with AI..."_s);
    const QString language = language_code(source);
    run(
        pools::tasks(), this, card, [=] { return translation::by_gemini(key, model, language, texts); },
        [=, this](Card& of, const TaskResult<translation::ByGemini>& end) {
            const auto& [translations, failure] = end ? *end : translation::ByGemini{{}, end.error()};
            const QStringList missing = translation::missing(translation::targets(language), texts, translations);
            const QString problem =
                failure ? with_reason(*failure) : u"Translation incomplete: "_s + missing.join(u", "_s);
            end_request(of, step, translations, missing, problem);
            if (failure) {
                of.set_service_message({});
                emit noticed(gemini_failure(*failure));
            } else if (missing.isEmpty()) {
                say_briefly(of, {u"✔ All translations complete!"_s, Message::Success});
            } else {
                of.set_service_message({problem, Message::Warning});
            }
        });
}

// --- Translation by DeepL --------------------------------------------------------------------------------------------

void TextServices::translate_with_deepl(Card& card, int source) {
    const QString key = keys_.read(ServiceKey::DeepL);
    const QString language = language_code(source);
    const OrderedMap<QString> texts = texts_of(card, source);
    if (key.isEmpty())
        return refuse({.title = u"DeepL API Key Missing"_s,
                       .message = u"Please set your DeepL API key in the API Settings tab."_s});
    if (texts.empty())
        return refuse({.title = u"Empty Source Fields"_s,
                       .message = u"There is no text in the %1 fields to translate."_s.arg(language_name(source))});

    const int step = begin(card, Request::DeepLTranslation, u"Translating with DeepL..."_s);
    run(
        pools::deepl(), this, card, [=] { return translation::by_deepl(key, language, texts); },
        [=, this](Card& of, const TaskResult<Translations>& translations) {
            if (!translations) {
                const QString& problem = translations.error().message;
                end_request(of, step, {}, translation::missing(translation::targets(language), texts, {}), problem);
                return of.set_service_message({u"DeepL Error: "_s + problem, Message::Failure});
            }
            end_request(of, step, *translations);
            say_briefly(of, {u"DeepL translation successful!"_s, Message::Success});
            deepl_usage_.refresh();
        });
}
