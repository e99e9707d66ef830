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

void show_for_seconds(Card& card, const Message& message) {
    card.set_service_message(message);
    auto* const timer = new QTimer(&card);
    QObject::connect(timer, &QTimer::timeout, &card, [&card] { card.set_service_message({}); });
    QObject::connect(&card, &Card::changed, timer, [timer](Card::Changes changes) {
        // The card may now show another message. Delete the timer, which would clear that message.
        if (changes & Card::TextRequests) timer->deleteLater();
    });
    timer->start(5s);
}

/// Returns the card's texts in one language by field name, or an empty map if all of them are empty.
OrderedMap<QString> source_texts(const Card& card, int language) {
    OrderedMap<QString> texts;
    bool is_empty = true;
    for (const Field field : FIELDS) {
        const QString& text = card.text(language, field);
        texts.set(field_name(field), text);
        is_empty = is_empty && text.isEmpty();
    }
    return is_empty ? OrderedMap<QString>() : texts;
}

void set_texts(Card& card, const QString& language, const OrderedMap<QString>& texts) {
    for (const Field field : FIELDS)
        if (const auto text = texts.find(field_name(field))) card.set_text(language_index(language), field, *text);
}

QString undo_text(Request request) {
    if (request == Request::Generation) return u"Texts generated for %1."_s;
    return request == Request::DeepLTranslation ? u"Texts translated with DeepL for %1."_s
                                                : u"Texts translated with AI for %1."_s;
}

/// Runs `work` in the background, then calls `on_done` with card and result, unless card or receiver were deleted.
template <typename Work, typename OnDone>
void run(const pools::TaskRunner& runner, QObject* receiver, Card& card, Work work, OnDone on_done) {
    run_in_background(runner, receiver, std::move(work),
                      [target = QPointer(&card), on_done](const TaskResultOf<Work>& result) {
                          if (target) on_done(*target, result);
                      });
}

/// Returns why the generated texts can't be used; empty if they can.
QString generation_problem(const TaskResult<OrderedMap<QString>>& texts, bool is_image_unchanged) {
    if (!texts) return texts.error().message;
    if (!is_image_unchanged) return u"The image was changed in the meantime."_s;
    return texts->empty() ? u"The response contained no listing texts."_s : QString();
}

}  // namespace

void TextServices::request_texts(Card& card, Request request, int source) {
    switch (request) {
        case Request::Generation:
            generate(card);
            break;
        case Request::GeminiTranslation:
            translate_with_gemini(card, source);
            break;
        case Request::DeepLTranslation:
            translate_with_deepl(card, source);
            break;
        case Request::None:
            break;
    }
}

int TextServices::begin_request(Card& card, Request request, const QString& message) {
    card.set_service_message({message});
    card.set_text_request(request);
    return history_.reserve_text_step();
}

/// Writes the received texts to the card as undo step `step`. For each language in `missing`, marks the texts as
/// undelivered and stores the reason, unless the user has changed them since the request.
void TextServices::finish_request(Card& card, int step, const Translations& texts, const QStringList& missing,
                                  const QString& reason) {
    const QString message = undo_text(card.text_request());
    card.set_text_request(Request::None);
    QList<int> languages;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        if (missing.contains(language_name(language)) && !card.has_new_texts(language)) languages.append(language);
    history_.apply_texts(step, card, message, [&texts](Card& target) {
        for (const auto& [language, translated] : texts) set_texts(target, language, translated);
    });
    for (const int language : std::as_const(languages)) card.set_texts_undelivered(language, reason);
}

void TextServices::show_notice(ServiceNotice notice) {
    notice.show_immediately = true;
    emit notice_ready(notice);
}

// --- Texts from the artwork ------------------------------------------------------------------------------------------

void TextServices::generate(Card& card) {
    const QString image = card.record().image_path;
    const int step = begin_request(card, Request::Generation, u"Generating listing with AI..."_s);
    run(
        pools::artwork_task_runner(image), this, card, [image] { return artwork::is_file(image); },
        [this, image, step](Card& target, const TaskResult<bool>& exists) {
            const bool has_image = exists && *exists;
            const QString key = has_image ? keys_.read(ServiceKey::Gemini) : QString();
            if (!key.isEmpty()) {
                write_texts(target, key, image, step);
                return;
            }
            const QString problem =
                has_image ? u"API Key Missing in Settings."_s : u"Image path is invalid or not found."_s;
            finish_request(target, step, {}, {language_name(ENGLISH)}, problem);
            show_for_seconds(target, {problem, Message::Failure});
        });
}

void TextServices::write_texts(Card& card, const QString& key, const QString& image, int step) {
    const QString chosen = GEMINI_MODEL.read(settings_);
    const QString model = chosen.isEmpty() ? QString(DEFAULT_GEMINI_MODEL) : chosen;
    run(
        pools::tasks(), this, card, [=] { return listing_generation::generate_texts(key, model, image); },
        [this, image, step](Card& target, const TaskResult<OrderedMap<QString>>& texts) {
            const QString problem = generation_problem(texts, image == target.record().image_path);
            if (!problem.isEmpty()) {
                finish_request(target, step, {}, {language_name(ENGLISH)}, problem);
                target.set_service_message({u"Error: "_s + problem, Message::Failure});
                return;
            }
            finish_request(target, step, {{language_code(ENGLISH), *texts}});
            show_for_seconds(target, {u"Listing Generated Successfully!"_s, Message::Success});
        });
}

// --- Translation by Gemini -------------------------------------------------------------------------------------------

void TextServices::translate_with_gemini(Card& card, int source) {
    const QString key = keys_.read(ServiceKey::Gemini);
    const QString model = GEMINI_MODEL.read(settings_);
    const OrderedMap<QString> texts = source_texts(card, source);
    if (key.isEmpty()) {
        show_notice({.title = u"API Key Missing"_s,
                     .message = u"Please set your Gemini API key in the Settings page."_s,
                     .is_warning = true});
        return;
    }
    if (model.isEmpty()) {
        show_notice({.title = u"Model Not Selected"_s,
                     .message = u"Please select a translation model in the Settings page."_s,
                     .is_warning = true});
        return;
    }
    if (texts.empty()) {
        show_notice({.title = u"Empty Source Fields"_s,
                     .message = u"There is no text in the source language fields to translate"_s});
        return;
    }

    const int step = begin_request(card, Request::GeminiTranslation, u"Translating with AI..."_s);
    const QString language = language_code(source);
    run(
        pools::tasks(), this, card, [=] { return translation::translate_with_gemini(key, model, language, texts); },
        [=, this](Card& target, const TaskResult<translation::GeminiResult>& result) {
            const auto& [translations, failure] = result ? *result : translation::GeminiResult{{}, result.error()};
            const QStringList missing =
                translation::missing_languages(translation::targets(language), texts, translations);
            const QString problem =
                failure ? with_reason(*failure) : u"Translation incomplete: "_s + missing.join(u", "_s);
            finish_request(target, step, translations, missing, problem);
            if (failure) {
                target.set_service_message({});
                emit notice_ready(gemini_failure(*failure));
            } else if (missing.isEmpty()) {
                show_for_seconds(target, {u"✔ All translations complete!"_s, Message::Success});
            } else {
                target.set_service_message({problem, Message::Warning});
            }
        });
}

// --- Translation by DeepL --------------------------------------------------------------------------------------------

void TextServices::translate_with_deepl(Card& card, int source) {
    const QString key = keys_.read(ServiceKey::DeepL);
    const QString language = language_code(source);
    const OrderedMap<QString> texts = source_texts(card, source);
    if (key.isEmpty()) {
        show_notice({.title = u"DeepL API Key Missing"_s,
                     .message = u"Please set your DeepL API key in the API Settings tab."_s});
        return;
    }
    if (texts.empty()) {
        show_notice({.title = u"Empty Source Fields"_s,
                     .message = u"There is no text in the %1 fields to translate."_s.arg(language_name(source))});
        return;
    }

    const int step = begin_request(card, Request::DeepLTranslation, u"Translating with DeepL..."_s);
    run(
        pools::deepl(), this, card, [=] { return translation::translate_with_deepl(key, language, texts); },
        [=, this](Card& target, const TaskResult<Translations>& translations) {
            if (!translations) {
                const QString& problem = translations.error().message;
                finish_request(target, step, {},
                               translation::missing_languages(translation::targets(language), texts, {}), problem);
                target.set_service_message({u"DeepL Error: "_s + problem, Message::Failure});
                return;
            }
            finish_request(target, step, *translations);
            show_for_seconds(target, {u"DeepL translation successful!"_s, Message::Success});
            deepl_usage_.refresh();
        });
}
