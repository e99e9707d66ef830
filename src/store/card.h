#pragma once

#include "foundation/clock.h"
#include "store/card_record.h"
#include "store/card_value.h"
#include "store/template_list.h"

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
        Everything = (1 << 12) - 1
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

    /// Somebody types in a listing that is to be sent: it may hold half a sentence.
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

    /// Somebody has worked on it, and the marketplace has not got that.
    bool holds_unsent_work() const;
    bool has_content() const;  ///< a picture or a text

    // Artwork and colour
    const QString& artwork(ArtworkSide side) const {
        return side == ArtworkSide::Front ? record_.image_path : record_.second_image_path;
    }
    void set_artwork(ArtworkSide side, const QString& path);  ///< null: none
    void note_front_file(Mark mark);                          ///< what its file holds, once somebody has looked
    bool keeps_front_online() const;                          ///< the design shows another, and no edit changes that
    void set_thumbnail_color(const QString& name);

    // Template
    const SharedTemplateList& templates() const { return templates_; }
    QString template_choice() const { return template_choice_; }  ///< an id, "custom", or null for none
    bool wastes_back_picture() const;                             ///< its template doesn't print it
    bool chooses_no_country() const;                              ///< its template sells nothing anywhere
    bool has_changed_template() const;                            ///< which says something else by now than was sent
    void choose_template(const QString& template_id);
    void follow_templates(SharedTemplateList templates);  ///< keeps the choice

    void take_over(const CardValue& value, const Card& source);  ///< a text in the language that the source shows

    /// What a tool has changed becomes again what it was before, value by value, unless it has changed since.
    enum class TakenBack { All, Part, Nothing };
    TakenBack take_back(const CardRecord& before, const CardRecord& after);

    // Edit mode
    enum class DesignIdAnswer { Unchanged, Invalid, Applied };
    DesignIdAnswer apply_design_id(const QString& text);
    void set_typed_design_id(const QString& text) { typed_design_id_ = text; }
    void apply_typed_design_id();  ///< one that stands in its field and was not confirmed yet
    void set_edit_url(const QString& value);
    bool is_edit_mode() const { return record_.is_edit_mode(); }
    void cancel_edit_mode();

    // The automation's side
    const CardStatus& status() const { return record_.automation_status; }
    QString status_note() const;  ///< more about it, for people
    bool waits_to_be_sent_again() const;
    bool holds_back_texts() const;                ///< "Skip Fields" keeps others on the marketplace
    bool is_left_out() const;                     ///< by Run All, since the marketplace has it
    void note_sent_as(const QString& action);     ///< "Publish" or "Save Draft", just now
    void remember_sent(const SentListing& sent);  ///< of the design that its address names by now
    /// The marketplace has saved one unasked, with this picture.
    void take_over_draft(const QString& edit_url, const QString& front_path);
    bool is_status_restored() const { return is_status_restored_; }
    void set_status(const CardStatus& status, const QString& note = {});

    /// Remembered whatever becomes of later runs, until the design's address is known or the user wants a new design.
    bool may_be_submitted() const { return record_.may_be_submitted; }
    bool is_submission_unproven() const;  ///< and nobody saw it arrive
    bool may_be_online() const {
        return is_edit_mode() || may_be_submitted() || status().kind() == CardStatus::Success;
    }
    void begin_submission();                       ///< its last click comes next
    void forget_submission();                      ///< it did not come to the click, or the user wants another one
    void keep_outcome(const CardStatus& outcome);  ///< of a run that goes on: it counts should the program end
    void set_changed_since_sent(bool is_changed);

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
    bool take_back_template(const CardRecord& before, const CardRecord& now);
    void take_back_status(const CardRecord& before);
    void put_edit_url(const QString& address);
    void remember_submission();
    bool has_other_front() const;
    void resolve_template();
    void edit(Changes what, const std::function<void()>& change);

    const QSettings& settings_;
    CardRecord record_;
    SharedTemplateList templates_;
    QString template_choice_;
    std::optional<CardStatus> outcome_;
    Mark front_file_ = 0;                            ///< 0: nobody has looked
    std::optional<clock_time::TimePoint> typed_at_;  ///< since it was queued
    ServiceMessage service_message_;
    std::optional<QString> typed_design_id_;
    int number_ = 0;
    int language_ = ENGLISH;
    int progress_ = 0;
    TextRequest text_request_ = TextRequest::None;
    RunPhase run_phase_ = RunPhase::Idle;
    bool holds_up_run_ = false;
    bool is_status_restored_ = false;
    bool is_in_a_run_ = false;
    bool is_selected_ = false;
    bool is_open_ = false;
};
Q_DECLARE_OPERATORS_FOR_FLAGS(Card::Changes)
