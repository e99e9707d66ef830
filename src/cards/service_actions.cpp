#include "cards/service_actions.h"

#include "foundation/app_config.h"
#include "foundation/text.h"
#include "services/translation.h"
#include "widgets/button.h"
#include "widgets/focus.h"
#include "widgets/plain_tooltip.h"

using namespace Qt::StringLiterals;
using Message = Card::ServiceMessage;
using Request = Card::TextRequest;

namespace {

constexpr int MAX_MESSAGE_LENGTH = 150;
constexpr auto DEEPL_TEXT = " Translate with DeepL"_L1;
constexpr auto TRANSLATE_TEXT = " Translate with AI"_L1;
constexpr auto GENERATE_TEXT = " Generate Listing"_L1;

QPushButton* service_button(QLatin1StringView text, const QString& icon) {
    return make_button(
        {.text = text, .icon = icon, .icon_color = AppConfig::TEXT_COLOR, .object_name = u"TranslateButton"_s});
}

QLatin1StringView color_of(Message::Tone tone) {
    switch (tone) {
        case Message::Success:
            return AppConfig::SUCCESS_COLOR;
        case Message::Warning:
            return AppConfig::WARNING_COLOR;
        case Message::Failure:
            return AppConfig::DANGER_COLOR;
        case Message::Plain:
            break;
    }
    return AppConfig::TEXT_COLOR;
}

}  // namespace

ServiceActions::ServiceActions(QObject* parent)
    : QObject(parent),
      deepl_translate_btn(service_button(DEEPL_TEXT, u"fa5s.language"_s)),
      translate_btn(service_button(TRANSLATE_TEXT, u"fa5s.magic"_s)),
      generate_listing_btn(service_button(GENERATE_TEXT, u"fa6s.wand-magic-sparkles"_s)),
      translation_status_label(new QLabel) {
    translation_status_label->setObjectName(u"TranslationStatusLabel"_s);
    translation_status_label->setWordWrap(true);
    connect(generate_listing_btn, &QPushButton::clicked, this, [this] { emit requested(Request::Generation); });
    connect(translate_btn, &QPushButton::clicked, this, [this] { emit requested(Request::GeminiTranslation); });
    connect(deepl_translate_btn, &QPushButton::clicked, this, [this] { emit requested(Request::DeepLTranslation); });
}

void ServiceActions::show_source_language(int source) {
    QStringList others;
    for (const auto& [code, name] : translation::targets(language_code(source))) others.append(name);
    const QString last = others.takeLast();
    const QString tooltip = u"Translate the %1 texts into %2 and %3, replacing any existing texts there."_s.arg(
        language_name(source), others.join(u", "_s), last);
    for (QPushButton* const button : {deepl_translate_btn, translate_btn}) button->setToolTip(tooltip);
}

void ServiceActions::show_state(const Card& card) {
    const auto show = [&card](QPushButton& button, Request request, QLatin1StringView text, const QString& busy_text) {
        button.setText(card.text_request() == request ? busy_text : QString(text));
        set_enabled(button, !card.awaits_texts());
    };
    show(*deepl_translate_btn, Request::DeepLTranslation, DEEPL_TEXT, u"Translating..."_s);
    show(*translate_btn, Request::GeminiTranslation, TRANSLATE_TEXT, u"Translating..."_s);
    show(*generate_listing_btn, Request::Generation, GENERATE_TEXT, u"Generating..."_s);

    const auto& [message, tone] = card.service_message();
    const bool fits = text::length(message) <= MAX_MESSAGE_LENGTH;
    // Escapes the message, which may contain arbitrary text from a service.
    const QString line = text::escape_markup(fits ? message : text::first(message, MAX_MESSAGE_LENGTH - 1) + u'…');
    translation_status_label->setText(
        tone == Message::Plain ? line : u"<font color='%1'>%2</font>"_s.arg(color_of(tone), line));
    set_plain_tooltip(*translation_status_label, fits ? QString() : message);
}
