#pragma once

#include "services/deepl_translator_runnable.h"
#include "services/service_keys.h"
#include "services/service_messages.h"
#include "store/card_record.h"

#include <QLabel>
#include <QPushButton>
#include <QTimer>

#include <functional>

/// The buttons that have a service write or translate the texts of a card, and the line that says how it went.
/// One request at a time; the texts that come back are handed to the card.
class ServiceActions : public QObject {
    Q_OBJECT

public:
    /// What the services work on, as it is when they are asked.
    struct Source {
        std::function<CardRecord()> record;
        std::function<int()> language;  ///< to translate from
    };

    ServiceActions(QSettings& settings, const ServiceKeys& keys, Source source, QWidget* parent);

    QPushButton* const deepl_translate_btn;
    QPushButton* const translate_btn;
    QPushButton* const generate_listing_btn;
    QLabel* const translation_status_label;

    void show_message(const service_messages::Line& line);
    void show_source_language();  ///< to be called when it has changed

signals:
    void text_received(int language, Field field, const QString& text);
    void awaits_texts(bool awaits);
    void message_stays(const service_messages::Line& line);  ///< until the next one; empty: none does
    void deepl_used();                                       ///< the account's usage has changed

private:
    void on_generate_listing_clicked();
    void generate_listing(const QString& image, const QString& key);
    void on_listing_generation_finished(const QString& generated_text, const QString& sent_image);
    void start_all_translations();
    void translate_with_gemini(const QString& key, const QString& model);
    void on_deepl_translate_clicked();
    void on_deepl_translation_finished(const Translations& translations);

    OrderedMap<QString> source_texts() const;  ///< by field name; empty when there is nothing to translate
    void take(const QString& language_code, const OrderedMap<QString>& texts);

    void begin(QPushButton& button, const QString& button_text, const QString& status);
    void end();
    enum class Stay { Briefly, UntilNext };
    void say(const service_messages::Line& line, Stay stay);

    QWidget& card_part_;  ///< dialogs open above it
    QSettings& settings_;
    const ServiceKeys& keys_;
    const Source source_;
    QTimer status_end_;
};
