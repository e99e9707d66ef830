#pragma once

#include "foundation/clock.h"
#include "store/records/card_record.h"
#include "store/records/card_value_kind.h"
#include "store/templates/template_list.h"

#include <QMap>
#include <QObject>
#include <QSettings>

#include <functional>

enum class ArtworkSide { Front, Back };

/// A listing with its record, the progress of its run, and its state in the list. Applies the rules for a listing's
/// texts, template and Design ID when they are edited. GUI thread only.
class Card : public QObject {
    Q_OBJECT

public:
    enum Change {
        Texts = 1 << 0,
        Template = 1 << 1,
        Artwork = 1 << 2,
        Design = 1 << 3,  ///< any part of design(), such as the Design ID
        Color = 1 << 4,
        Status = 1 << 5,
        Run = 1 << 6,
        Number = 1 << 7,
        Selection = 1 << 8,
        OpenState = 1 << 9,
        Language = 1 << 10,
        TextRequests = 1 << 11,  ///< requests for texts from online services, and messages about them
        Unsaved = 1 << 12,       ///< added to other flags if the record must be saved
        Urgent = 1 << 13,        ///< added to Unsaved if the record must be saved immediately
        Edited = 1 << 14,        ///< added to Unsaved by edits such as set_text(), but not by revert() or set_design()
        Everything = (1 << 12) - 1,
        /// Changes that the user can make in the card itself. Bulk actions can cause most of them, too.
        ManualEdits = Texts | Template | Artwork | Design | Color | Selection | OpenState
    };
    Q_DECLARE_FLAGS(Changes, Change)
    Q_FLAG(Changes)

    /// State of the card in the automation queue.
    enum class RunPhase {
        Idle,
        AwaitingQueueEnd,  ///< not in the queue, but can't be started until the queue has finished
        Waiting,           ///< in the queue, waiting for its run to start
        Running,
        Paused
    };

    static constexpr int ALL_OTHER_LANGUAGES = -1;

    Card(const QString& id, const CardRecord& record, const QSettings& settings, SharedTemplateList templates);

    const QString id;
    const QSettings& settings() const { return settings_; }
    const CardRecord& record() const { return record_; }
    CardRecord record_to_store() const;

    int number() const { return number_; }
    void set_number(int number);

    const QString& text(int language, Field field) const { return record_.texts.text(language, field); }
    void set_text(int language, Field field, const QString& text);
    /// Sets a text while the user is typing it. Call this for each keystroke; see is_user_typing().
    void type_text(int language, Field field, const QString& text);
    /// Copies the texts of the language `source` to the language `destination`, or to all others if `destination` is
    /// ALL_OTHER_LANGUAGES. Does nothing if the source language has only blank texts.
    void copy_texts(int source, int destination);
    void clear_texts(int language);
    void clear_all_texts();
    int language() const { return language_; }  ///< index of the language that the card shows
    void set_language(int language);

    /// Pending request for texts from an online service.
    enum class TextRequest { None, Generation, GeminiTranslation, DeepLTranslation };
    TextRequest text_request() const { return text_request_; }
    bool awaits_texts() const { return text_request_ != TextRequest::None; }
    void set_text_request(TextRequest request);
    bool has_new_texts(int language) const;  ///< whether the texts have changed since the last TextRequest
    /// Records why an online service has not delivered the texts of a language. The existing texts may belong to
    /// another design, so the reason is kept until they are edited, or until accept_existing_texts() is called.
    void set_texts_undelivered(int language, const QString& reason) { undelivered_texts_.insert(language, reason); }
    const QMap<int, QString>& undelivered_texts() const { return undelivered_texts_; }  ///< reasons by language
    void accept_existing_texts() { undelivered_texts_.clear(); }

    /// Whether the user is typing while run_phase() isn't Idle, so that a text or the Design ID may be incomplete.
    bool is_user_typing() const;
    /// Whether the queue is waiting for the user to stop typing in this card.
    bool blocks_queue() const { return blocks_queue_; }
    void set_blocks_queue(bool blocks);

    /// Progress or result of the last request for texts.
    struct ServiceMessage {
        enum Tone { Plain, Success, Warning, Failure };

        QString text;
        Tone tone = Plain;
    };
    const ServiceMessage& service_message() const { return service_message_; }
    void set_service_message(const ServiceMessage& message);

    bool has_content() const;  ///< whether the card has a picture or a text

    const QString& artwork(ArtworkSide side) const {
        return side == ArtworkSide::Front ? record_.image_path : record_.second_image_path;
    }
    void set_artwork(ArtworkSide side, const QString& path);  ///< a null path removes the artwork
    /// Fingerprint of the front artwork's file; 0 if unknown.
    Fingerprint front_fingerprint() const { return front_fingerprint_; }
    void set_front_fingerprint(Fingerprint fingerprint) { front_fingerprint_ = fingerprint; }
    void set_thumbnail_color(const QString& name);

    const SharedTemplateList& templates() const { return templates_; }
    /// ID of the selected template, or "custom" for the custom settings; null if there is none or it was deleted.
    QString template_choice() const { return template_choice_; }
    bool has_unused_back_picture() const;       ///< whether the card has a back picture that the template doesn't print
    bool has_template_without_country() const;  ///< whether the template offers no product in any country
    void choose_template(const QString& template_id);
    void set_templates(SharedTemplateList templates);  ///< keeps the selected template if it still exists

    /// Copies one value from another card. A text is copied only in the language that `source` shows.
    void copy_value(const CardValueKind& value, const Card& source);

    enum class RevertResult { All, Part, Nothing };
    /// Restores values that a bulk action changed from `before` to `after`, but not those that have since been changed
    /// again. Returns whether all, some or none of the values were restored.
    RevertResult revert(const CardRecord& before, const CardRecord& after);

    const KnownDesign& design() const { return record_.design; }
    bool is_edit_mode() const { return design().has_edit_url(); }
    void set_design(const KnownDesign& design);
    /// Stores a design that a run has changed from `before` to `after`. If the user has entered another Design ID or
    /// cleared it during the run, keeps that change and returns false.
    bool apply_run_result(const KnownDesign& before, const KnownDesign& after);
    void adopt_submission(const CardRecord& online);  ///< copies the design and status of a newer submission

    enum class DesignIdResult { Unchanged, Invalid, Applied };
    DesignIdResult apply_design_id(const QString& text);
    /// Text that the user has typed into the Design ID field but not applied yet; nullopt if there is none. Stored
    /// here, since the card's widget may be deleted.
    const std::optional<QString>& typed_design_id() const { return typed_design_id_; }
    /// Call this for each change of the Design ID field. If `text` is the same as before the user started typing, there
    /// is nothing to apply, and typed_design_id() returns nullopt.
    void set_typed_design_id(const QString& text);
    void apply_typed_design_id();
    void cancel_edit_mode();
    /// Whether the card was queued to edit a design, but its Design ID has since been removed, and the user hasn't
    /// confirmed yet that the run may create a new design.
    bool has_lost_design() const { return was_queued_as_edit_ && !is_edit_mode(); }
    void accept_new_design() { was_queued_as_edit_ = false; }

    bool is_skipped_by_run_all() const;  ///< whether Run All skips the card because its design is already online
    const CardStatus& status() const { return record_.automation_status; }
    QString status_note() const;  ///< explains the status to the user
    bool is_status_restored() const { return is_status_restored_; }
    void set_status(const CardStatus& status, const QString& note = {});

    bool is_submission_unconfirmed() const;  ///< submitted with unknown outcome or no Design ID; false after a success
    void set_provisional_outcome(const CardStatus& outcome);  ///< status to store if the program ends during the run

    /// Whether the card is in a run that has not reported its result yet, even if the run was cancelled. Until then,
    /// the card can't be deleted, since its design may be going online.
    bool is_in_run() const { return is_in_run_; }
    void set_in_run(bool in_run) { is_in_run_ = in_run; }

    RunPhase run_phase() const { return run_phase_; }
    void set_run_phase(RunPhase phase);
    int progress() const { return progress_; }
    void show_progress(int percentage, const QString& message);

    bool is_selected() const { return is_selected_; }
    void set_selected(bool selected);
    bool is_open() const { return is_open_; }
    void set_open(bool open);

signals:
    void changed(Changes what);

private:
    void record_typing();
    bool revert_template(const CardRecord& before, const CardRecord& now);
    void revert_status(const CardRecord& before);
    void resolve_template();
    void edit(Changes what, const std::function<void()>& change);

    const QSettings& settings_;
    CardRecord record_;
    SharedTemplateList templates_;
    QString template_choice_;
    std::optional<CardStatus> provisional_outcome_;
    Fingerprint front_fingerprint_ = 0;
    std::optional<clock_time::TimePoint> typed_at_;  ///< time of the last keystroke since run_phase() was last Idle
    ServiceMessage service_message_;
    std::optional<QString> typed_design_id_;
    QString design_id_before_typing_;  ///< Design ID when the user started typing; a run may have changed it since
    int number_ = 0;
    int language_ = ENGLISH;
    int progress_ = 0;
    TextRequest text_request_ = TextRequest::None;
    RunPhase run_phase_ = RunPhase::Idle;
    ListingTexts texts_at_request_;
    QMap<int, QString> undelivered_texts_;
    /// Whether the card was queued to edit an existing design. Stays true if the user then clears the Design ID field;
    /// see has_lost_design().
    bool was_queued_as_edit_ = false;
    bool blocks_queue_ = false;
    bool is_status_restored_ = false;
    bool is_in_run_ = false;
    bool is_selected_ = false;
    bool is_open_ = false;
};
Q_DECLARE_OPERATORS_FOR_FLAGS(Card::Changes)
