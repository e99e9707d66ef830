#pragma once

#include "foundation/clock.h"
#include "store/records/card_record.h"
#include "store/records/card_value.h"
#include "store/templates/template_list.h"

#include <QMap>
#include <QObject>
#include <QSettings>

#include <functional>

enum class ArtworkSide { Front, Back };

/// One listing: its record, what its run does, and how the list shows it. All rules about a listing's texts, template
/// and design stand here; widgets show a card and tell it what the user did. GUI thread only.
class Card : public QObject {
    Q_OBJECT

public:
    enum Change {
        Texts = 1 << 0,
        Template = 1 << 1,
        Artwork = 1 << 2,
        Design = 1 << 3,  ///< the design id and the address that is edited
        Color = 1 << 4,
        Status = 1 << 5,
        Run = 1 << 6,
        Number = 1 << 7,
        Selection = 1 << 8,
        Opening = 1 << 9,
        Language = 1 << 10,
        Services = 1 << 11,  ///< texts that are awaited, and what became of them
        Unsaved = 1 << 12,   ///< comes with another one, when that has to be stored
        Edited = 1 << 13,    ///< and with that, when a user or a tool has done it, not a run
        Everything = (1 << 12) - 1,
        ByHand = Texts | Template | Artwork | Design | Color | Selection | Opening  ///< what people do in the card
    };
    Q_DECLARE_FLAGS(Changes, Change)
    Q_FLAG(Changes)

    /// What the automation does with the card.
    enum class RunPhase {
        Idle,
        Held,     ///< has had its turn, or its end is awaited: it cannot be started before the whole run has ended
        Waiting,  ///< stands in the queue
        Running,
        Paused
    };

    static constexpr int ALL_OTHER_LANGUAGES = -1;

    /// A card as its record tells. Nothing of that counts as a change.
    Card(const QString& id, const CardRecord& record, const QSettings& settings, SharedTemplateList templates);

    const QString id;
    const QSettings& settings() const { return settings_; }
    const CardRecord& record() const { return record_; }
    CardRecord record_to_store() const;

    int number() const { return number_; }
    void set_number(int number);

    // Texts
    const QString& text(int language, Field field) const { return record_.texts.text(language, field); }
    void set_text(int language, Field field, const QString& text);
    void type_text(int language, Field field, const QString& text);  ///< the same, key by key
    void copy_texts(int source, int destination);                    ///< nothing from a language without any text
    void clear_texts(int language);
    void clear_all_texts();
    int language() const { return language_; }  ///< the one that the card shows
    void set_language(int language);

    /// Texts that a service has been asked for and that have not come yet.
    enum class TextRequest { None, Generation, GeminiTranslation, DeepLTranslation };
    TextRequest text_request() const { return text_request_; }
    bool awaits_texts() const { return text_request_ != TextRequest::None; }
    void set_text_request(TextRequest request);
    bool has_new_texts(int language) const;  ///< which somebody has written since the last request
    /// A service has not brought what it was asked for, so the texts of that language may be another design's, until
    /// somebody writes others or accepts them as they are.
    void miss_texts(int language, const QString& reason) { missed_texts_.insert(language, reason); }
    const QMap<int, QString>& missed_texts() const { return missed_texts_; }  ///< languages, and why
    void accept_texts() { missed_texts_.clear(); }

    /// Somebody types in a listing that is to be sent: it may hold half a sentence, or half a Design ID.
    bool is_being_typed() const;
    bool holds_up_run() const { return holds_up_run_; }  ///< which waits for nothing else
    void set_holds_up_run(bool holds_up);

    /// What the last request for texts does, or what became of it.
    struct ServiceMessage {
        enum Tone { Plain, Success, Warning, Failure };

        QString text;
        Tone tone = Plain;
    };
    const ServiceMessage& service_message() const { return service_message_; }
    void set_service_message(const ServiceMessage& message);

    bool has_content() const;  ///< a picture or a text

    // Artwork and colour
    const QString& artwork(ArtworkSide side) const {
        return side == ArtworkSide::Front ? record_.image_path : record_.second_image_path;
    }
    void set_artwork(ArtworkSide side, const QString& path);  ///< null: none
    /// Fingerprint of the front artwork's file; 0 until the file has been read.
    Mark front_file() const { return front_file_; }
    void set_front_file(Mark fingerprint) { front_file_ = fingerprint; }
    void set_thumbnail_color(const QString& name);

    // Template
    const SharedTemplateList& templates() const { return templates_; }
    QString template_choice() const { return template_choice_; }  ///< an id, "custom", or null for none
    bool wastes_back_picture() const;                             ///< its template doesn't print it
    bool chooses_no_country() const;                              ///< its template sells nothing anywhere
    void choose_template(const QString& template_id);
    void follow_templates(SharedTemplateList templates);  ///< keeps the choice

    void take_over(const CardValue& value, const Card& source);  ///< a text in the language that the source shows

    /// What a tool has changed becomes again what it was before, value by value, unless it has changed since.
    enum class TakenBack { All, Part, Nothing };
    TakenBack take_back(const CardRecord& before, const CardRecord& after);

    // Its design
    const KnownDesign& design() const { return record_.design; }
    bool is_edit_mode() const { return design().is_there(); }
    void set_design(const KnownDesign& design);
    /// What a run has made of the design that it began with. False: the user has named another one meanwhile.
    bool take_from_run(const KnownDesign& before, const KnownDesign& after);
    void learn(const CardRecord& online);  ///< what another computer, say, has made of its design, and how that ended
    SentListing listing_to_send() const;   ///< what the design will have got when all of it arrives

    enum class DesignIdAnswer { Unchanged, Invalid, Applied };
    DesignIdAnswer apply_design_id(const QString& text);
    /// What stands in its field and was not confirmed yet. Fields come and go, so the card keeps it.
    const std::optional<QString>& typed_design_id() const { return typed_design_id_; }
    void set_typed_design_id(const QString& text);  ///< none, once the field is as it was before the typing
    void apply_typed_design_id();
    void cancel_edit_mode();
    /// The design that its run was to correct was removed while it waited. Nobody has asked for a new one yet.
    bool has_lost_design() const { return is_to_correct_ && !is_edit_mode(); }
    void accept_new_design() { is_to_correct_ = false; }

    // The automation's side
    bool is_left_out() const;  ///< by Run All, since the marketplace has it
    const CardStatus& status() const { return record_.automation_status; }
    QString status_note() const;  ///< more about it, for people
    bool is_status_restored() const { return is_status_restored_; }
    void set_status(const CardStatus& status, const QString& note = {});

    bool is_submission_unproven() const;  ///< nobody saw it arrive
    bool may_be_online() const { return design().may_be_online() || status().kind() == CardStatus::Success; }
    void keep_outcome(const CardStatus& outcome);  ///< of a run that goes on: it counts should the program end

    /// A run of it has not reported yet, be it cancelled or not. Its design may just be going online, so it stays.
    bool is_in_a_run() const { return is_in_a_run_; }
    void set_in_a_run(bool is_in_a_run) { is_in_a_run_ = is_in_a_run; }

    RunPhase run_phase() const { return run_phase_; }
    void set_run_phase(RunPhase phase);
    int progress() const { return progress_; }
    void show_progress(int percentage, const QString& message);

    // The list's side
    bool is_selected() const { return is_selected_; }
    void set_selected(bool selected);
    bool is_open() const { return is_open_; }
    void set_open(bool open);

signals:
    void changed(Changes what);

private:
    void note_typing();
    bool take_back_template(const CardRecord& before, const CardRecord& now);
    void take_back_status(const CardRecord& before);
    void resolve_template();
    void edit(Changes what, const std::function<void()>& change);

    const QSettings& settings_;
    CardRecord record_;
    SharedTemplateList templates_;
    QString template_choice_;
    std::optional<CardStatus> outcome_;
    Mark front_file_ = 0;
    std::optional<clock_time::TimePoint> typed_at_;  ///< since it was queued
    ServiceMessage service_message_;
    std::optional<QString> typed_design_id_;
    QString design_id_before_typing_;  ///< a run may have brought another one since
    int number_ = 0;
    int language_ = ENGLISH;
    int progress_ = 0;
    TextRequest text_request_ = TextRequest::None;
    RunPhase run_phase_ = RunPhase::Idle;
    ListingTexts texts_at_request_;
    QMap<int, QString> missed_texts_;
    bool is_to_correct_ = false;  ///< by the run that it is in, or was
    bool holds_up_run_ = false;
    bool is_status_restored_ = false;
    bool is_in_a_run_ = false;
    bool is_selected_ = false;
    bool is_open_ = false;
};
Q_DECLARE_OPERATORS_FOR_FLAGS(Card::Changes)
