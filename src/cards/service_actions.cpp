#include "cards/service_actions.h"

#include "catalog/languages.h"
#include "foundation/app_config.h"
#include "foundation/background_task.h"
#include "foundation/task_pools.h"
#include "services/listing_generation.h"
#include "services/listing_generator_runnable.h"
#include "services/runnable_worker.h"
#include "services/service_settings.h"
#include "services/translation.h"
#include "widgets/button.h"
#include "widgets/focus.h"
#include "widgets/info_dialog.h"

#include <QFileInfo>

#include <algorithm>
#include <optional>

using namespace Qt::StringLiterals;
using service_messages::line;

namespace {

constexpr int BRIEF_MS = 5000;
constexpr auto DEEPL_TEXT = " Translate with DeepL"_L1;
constexpr auto TRANSLATE_TEXT = " Translate with AI"_L1;
constexpr auto GENERATE_TEXT = " Generate Listing"_L1;

QPushButton* service_button(QLatin1StringView text, const QString& icon) {
    return make_button({.text = text, .icon = icon, .icon_color = AppConfig::TEXT_COLOR, .look = u"TranslateButton"_s});
}

InfoOptions warning(const QString& details = {}) {
    return {.details = details, .icon_name = u"fa5s.exclamation-triangle"_s, .icon_color = AppConfig::WARNING_COLOR};
}

QString language_name(int language) { return languages::LANGUAGES_MAPPING().value(language_code(language)); }

}  // namespace

ServiceActions::ServiceActions(QSettings& settings, const ServiceKeys& keys, Source source, QWidget* parent)
    : QObject(parent),
      deepl_translate_btn(service_button(DEEPL_TEXT, u"fa5s.language"_s)),
      translate_btn(service_button(TRANSLATE_TEXT, u"fa5s.magic"_s)),
      generate_listing_btn(service_button(GENERATE_TEXT, u"fa6s.wand-magic-sparkles"_s)),
      translation_status_label(new QLabel),
      card_part_(*parent),
      settings_(settings),
      keys_(keys),
      source_(std::move(source)) {
    translation_status_label->setObjectName(u"TranslationStatusLabel"_s);
    translation_status_label->setWordWrap(true);
    status_end_.setSingleShot(true);
    status_end_.setInterval(BRIEF_MS);
    connect(&status_end_, &QTimer::timeout, this, [this] { show_message({}); });
    connect(generate_listing_btn, &QPushButton::clicked, this, &ServiceActions::on_generate_listing_clicked);
    connect(translate_btn, &QPushButton::clicked, this, &ServiceActions::start_all_translations);
    connect(deepl_translate_btn, &QPushButton::clicked, this, &ServiceActions::on_deepl_translate_clicked);
}

void ServiceActions::show_source_language() {
    const int source = source_.language();
    QStringList others;
    for (const auto& [code, name] : translation::targets(language_code(source))) others.append(name);
    const QString last = others.takeLast();
    const QString tooltip = u"Translates the %1 texts into %2 and %3, and replaces the texts there."_s.arg(
        language_name(source), others.join(u", "_s), last);
    for (QPushButton* const button : {deepl_translate_btn, translate_btn}) button->setToolTip(tooltip);
}

// --- Texts from the artwork ------------------------------------------------------------------------------------------

void ServiceActions::on_generate_listing_clicked() {
    const QString image = source_.record().image_path;
    begin(*generate_listing_btn, u"Generating..."_s, u"Generating listing with AI..."_s);
    run_in_background(
        pools::files(), this, [image] { return QFileInfo::exists(image); },
        [this, image](bool exists) {
            const QString key = exists ? keys_.read(ServiceKey::Gemini) : QString();
            if (!key.isEmpty()) return generate_listing(image, key);
            end();
            say(line(exists ? u"API Key Missing in Settings."_s : u"Image path is invalid or not found."_s,
                     AppConfig::DANGER_COLOR),
                Stay::Briefly);
        });
}

void ServiceActions::generate_listing(const QString& image, const QString& key) {
    const QString model = GEMINI_MODEL.read(settings_);
    const auto signal_holder = make_signals<ListingGeneratorSignals>();
    connect(signal_holder.get(), &ListingGeneratorSignals::finished, this,
            [this, image](const QString& text) { on_listing_generation_finished(text, image); });
    connect(signal_holder.get(), &ListingGeneratorSignals::error, this, [this](const QString& message) {
        end();
        say(line(u"Error: "_s + message, AppConfig::DANGER_COLOR), Stay::UntilNext);
    });
    pools::tasks().start(new ListingGeneratorRunnable(key, model.isEmpty() ? QString(DEFAULT_GEMINI_MODEL) : model,
                                                      image, signal_holder));
}

void ServiceActions::on_listing_generation_finished(const QString& generated_text, const QString& sent_image) {
    end();
    const OrderedMap<QString> texts = listing_generation::read_fields(generated_text);
    const QString problem = listing_generation::problem(texts, sent_image, source_.record().image_path);
    if (!problem.isEmpty()) return say(line(u"Error: "_s + problem, AppConfig::DANGER_COLOR), Stay::UntilNext);
    take(u"en"_s, texts);
    say(line(u"Listing Generated Successfully!"_s, AppConfig::SUCCESS_COLOR), Stay::Briefly);
}

// --- Translation by Gemini -------------------------------------------------------------------------------------------

void ServiceActions::start_all_translations() {
    const QString key = keys_.read(ServiceKey::Gemini);
    const QString model = GEMINI_MODEL.read(settings_);
    if (key.isEmpty())
        InfoDialog::show_message(&card_part_, u"API Key Missing"_s,
                                 u"Please set your Gemini API key in the Settings page."_s, warning());
    else if (model.isEmpty())
        InfoDialog::show_message(&card_part_, u"Model Not Selected"_s,
                                 u"Please select a translation model in the Settings page."_s, warning());
    else if (source_texts().empty())
        InfoDialog::show_message(&card_part_, u"Empty Source Fields"_s,
                                 u"There is no text in the source language fields to translate"_s);
    else
        translate_with_gemini(key, model);
}

void ServiceActions::translate_with_gemini(const QString& key, const QString& model) {
    struct Run {
        OrderedMap<OrderedMap<QString>> delivered;
        std::optional<TaskError> failure;
    };
    const auto run = std::make_shared<Run>();
    const int language = source_.language();
    const OrderedMap<QString> sent = source_texts();
    const OrderedMap<QString> targets = translation::targets(language_code(language));

    begin(*translate_btn, u"Translating..."_s, u"Translating with AI..."_s);
    auto* const task = new RunnableWorker(key, language_name(language), sent, targets, model);
    const WorkerSignals* const signal_holder = task->signal_holder.get();
    connect(signal_holder, &WorkerSignals::result, this,
            [this, run](const QString& code, const OrderedMap<QString>& texts) {
                run->delivered.set(code, texts);
                take(code, texts);
            });
    connect(signal_holder, &WorkerSignals::error, this,
            [run](const QString&, const TaskError& failure) { run->failure = failure; });
    connect(signal_holder, &WorkerSignals::finished, this, [this, run, sent, targets] {
        end();
        if (!run->failure) {
            const QStringList missing = translation::missing(targets, sent, run->delivered);
            return say(service_messages::translations_complete(missing),
                       missing.isEmpty() ? Stay::Briefly : Stay::UntilNext);
        }
        say({}, Stay::UntilNext);
        const auto [title, message, details] = service_messages::gemini_failure(*run->failure);
        InfoDialog::show_message(&card_part_, title, message, warning(details));
    });
    pools::tasks().start(task);
}

// --- Translation by DeepL --------------------------------------------------------------------------------------------

void ServiceActions::on_deepl_translate_clicked() {
    const QString key = keys_.read(ServiceKey::DeepL);
    const int language = source_.language();
    const OrderedMap<QString> texts = source_texts();
    if (key.isEmpty()) {
        InfoDialog::show_message(&card_part_, u"DeepL API Key Missing"_s,
                                 u"Please set your DeepL API key in the API Settings tab."_s);
        return;
    }
    if (texts.empty()) {
        InfoDialog::show_message(&card_part_, u"Empty Source Fields"_s,
                                 u"There is no text in the %1 fields to translate."_s.arg(language_name(language)));
        return;
    }
    begin(*deepl_translate_btn, u"Translating..."_s, u"Translating with DeepL..."_s);
    const auto signal_holder = make_signals<DeepLSignals>();
    connect(signal_holder.get(), &DeepLSignals::finished, this, &ServiceActions::on_deepl_translation_finished);
    connect(signal_holder.get(), &DeepLSignals::error, this, [this](const QString& message) {
        end();
        say(line(u"DeepL Error: "_s + message, AppConfig::DANGER_COLOR), Stay::UntilNext);
    });
    const QString code = language_code(language);
    pools::deepl().start(new DeepLTranslatorRunnable(key, code, texts, translation::targets(code), signal_holder));
}

void ServiceActions::on_deepl_translation_finished(const Translations& translations) {
    end();
    for (const auto& [code, texts] : translations) take(code, texts);
    say(line(u"DeepL translation successful!"_s, AppConfig::SUCCESS_COLOR), Stay::Briefly);
    emit deepl_used();
}

// --- What they share -------------------------------------------------------------------------------------------------

OrderedMap<QString> ServiceActions::source_texts() const {
    const ListingTexts all = source_.record().texts;
    OrderedMap<QString> texts;
    bool is_empty = true;
    for (const Field field : FIELDS) {
        const QString& text = all.text(source_.language(), field);
        texts.set(field_name(field), text);
        is_empty = is_empty && text.isEmpty();
    }
    return is_empty ? OrderedMap<QString>() : texts;
}

void ServiceActions::take(const QString& language_code, const OrderedMap<QString>& texts) {
    for (const Field field : FIELDS)
        if (const auto text = texts.find(field_name(field)))
            emit text_received(language_index(language_code), field, *text);
}

void ServiceActions::begin(QPushButton& button, const QString& button_text, const QString& status) {
    for (QPushButton* const each : {deepl_translate_btn, translate_btn, generate_listing_btn})
        set_enabled(*each, false);
    button.setText(button_text);
    say({.text = status, .tooltip = {}}, Stay::UntilNext);
    emit awaits_texts(true);
}

void ServiceActions::end() {
    deepl_translate_btn->setText(DEEPL_TEXT);
    translate_btn->setText(TRANSLATE_TEXT);
    generate_listing_btn->setText(GENERATE_TEXT);
    for (QPushButton* const each : {deepl_translate_btn, translate_btn, generate_listing_btn}) each->setEnabled(true);
    emit awaits_texts(false);
}

/// Ends the time of the message before, which would wipe this one away early.
void ServiceActions::show_message(const service_messages::Line& line) {
    status_end_.stop();
    translation_status_label->setText(line.text);
    translation_status_label->setToolTip(line.tooltip);
}

void ServiceActions::say(const service_messages::Line& line, Stay stay) {
    show_message(line);
    if (stay == Stay::Briefly) status_end_.start();
    emit message_stays(stay == Stay::UntilNext ? line : service_messages::Line());
}
