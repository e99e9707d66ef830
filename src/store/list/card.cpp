#include "store/list/card.h"

#include "catalog/thumbnail_colors.h"
#include "foundation/normalize.h"
#include "store/records/store_settings.h"
#include "store/records/text_rules.h"

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto LONGEST_PAUSE_IN_TYPING = 30s;

QString or_null(const QString& text) { return text.isEmpty() ? QString() : text; }

/// false: it is no longer as the tool has left it.
template <typename Part, typename Value>
bool put_back(Part&& now, const Value& before, const Value& after) {
    if (before == after || now == before) return true;
    if (now != after) return false;
    now = before;
    return true;
}

bool put_back(ListingTexts& now, const ListingTexts& before, const ListingTexts& after) {
    if (put_back<ListingTexts&>(now, before, after)) return true;
    bool is_whole = true;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) {
            QString text = now.text(language, field);
            is_whole &= put_back(text, before.text(language, field), after.text(language, field));
            now.set_text(language, field, text);
        }
    return is_whole;
}

/// What tools change in a listing, and so what an undo puts back.
template <typename Visit>
void for_each_part(Visit visit) {
    visit(Card::Texts, &CardRecord::texts);
    visit(Card::Template, &CardRecord::template_id);
    visit(Card::Color, &CardRecord::thumbnail_bg_color);
    visit(Card::Design, &CardRecord::design);
}

/// The parts in which they differ.
Card::Changes differences(const CardRecord& one, const CardRecord& other) {
    Card::Changes parts;
    for_each_part([&](Card::Change part, auto part_of) {
        parts.setFlag(part, std::invoke(part_of, one) != std::invoke(part_of, other));
    });
    return parts;
}

}  // namespace

Card::Card(const QString& card_id, const CardRecord& record, const QSettings& settings, SharedTemplateList templates)
    : id(card_id), settings_(settings), record_(record), templates_(std::move(templates)) {
    record_.design.complete();
    if (!ThumbnailColorManager::has_color(record.thumbnail_bg_color)) record_.thumbnail_bg_color = {};

    const bool truncates = TRUNCATE_FIELD_LIMITS.read(settings);
    for (int each = 0; each < LANGUAGE_COUNT; ++each)
        for (const Field field : FIELDS) {
            const QString text = text_rules::cleaned(field, record.texts.text(each, field));
            record_.texts.set_text(each, field, truncates ? text_rules::truncated(field, text) : text);
        }
    // Who switches on that texts are cut has changed none of them.
    if (record.texts != record_.texts && record.marks() == design().latest().typed)
        record_.design.count_as_sent(record_.marks());
    is_status_restored_ = status().kind() != CardStatus::None;
    resolve_template();
}

void Card::set_number(int number) {
    if (std::exchange(number_, number) != number) emit changed(Number);
}

/// Applies a change by the user or a bulk action, and reports it even if the record is the same afterwards: the field
/// may show something that the card hasn't accepted.
void Card::edit(Changes what, const std::function<void()>& change) {
    const CardRecord before = record_;
    change();
    emit changed(record_ == before ? what : what | Unsaved | Edited);
}

// --- Texts -----------------------------------------------------------------------------------------------------------

void Card::set_text(int language, Field field, const QString& text) {
    const QString accepted = text_rules::cleaned(field, text);
    const bool truncates = TRUNCATE_FIELD_LIMITS.read(settings_);
    missed_texts_.remove(language);
    edit(Texts, [&] {
        record_.texts.set_text(language, field, truncates ? text_rules::truncated(field, accepted) : accepted);
    });
}

void Card::type_text(int language, Field field, const QString& text) {
    note_typing();
    set_text(language, field, text);
}

void Card::note_typing() {
    if (run_phase_ != RunPhase::Idle) typed_at_ = clock_time::now();
}

bool Card::is_being_typed() const {
    if (!typed_at_) return false;
    const auto since = clock_time::now() - *typed_at_;
    return since >= 0s && since < LONGEST_PAUSE_IN_TYPING;  // a clock that was put back must not hold it up for hours
}

void Card::set_holds_up_run(bool holds_up) {
    if (std::exchange(holds_up_run_, holds_up) != holds_up) emit changed(Status);
}

void Card::copy_texts(int source, int destination) {
    if (record_.texts.is_blank(source)) return;
    QList<int> targets;
    for (int each = 0; each < LANGUAGE_COUNT; ++each)
        if (each != source && (destination == ALL_OTHER_LANGUAGES || destination == each)) targets.append(each);
    for (const int each : std::as_const(targets)) missed_texts_.remove(each);
    edit(Texts, [&] {
        record_.texts.copy(source, targets);
        if (!TRUNCATE_FIELD_LIMITS.read(settings_)) return;
        for (const Field field : FIELDS) {
            const QString accepted = text_rules::truncated(field, text(source, field));
            if (accepted == text(source, field)) continue;
            for (const int each : std::as_const(targets)) record_.texts.set_text(each, field, accepted);
        }
    });
}

void Card::clear_texts(int language) {
    edit(Texts, [&] {
        for (const Field field : FIELDS) record_.texts.set_text(language, field, u""_s);
    });
}

void Card::clear_all_texts() {
    edit(Texts, [&] {
        for (int each = 0; each < LANGUAGE_COUNT; ++each)
            for (const Field field : FIELDS) record_.texts.set_text(each, field, u""_s);
    });
}

void Card::set_text_request(TextRequest request) {
    if (request != TextRequest::None) texts_at_request_ = record_.texts;
    if (std::exchange(text_request_, request) != request) emit changed(Services);
}

bool Card::has_new_texts(int language) const {
    return std::ranges::any_of(
        FIELDS, [&](Field field) { return text(language, field) != texts_at_request_.text(language, field); });
}

void Card::set_service_message(const ServiceMessage& message) {
    service_message_ = message;
    emit changed(Services);
}

void Card::set_language(int language) {
    if (std::exchange(language_, language) != language) emit changed(Language);
}

bool Card::has_content() const {
    if (!record_.image_path.isEmpty() || !record_.second_image_path.isEmpty()) return true;
    for (int each = 0; each < LANGUAGE_COUNT; ++each)
        if (!record_.texts.is_blank(each)) return true;
    return false;
}

// --- Artwork and colour ----------------------------------------------------------------------------------------------

void Card::set_artwork(ArtworkSide side, const QString& path) {
    QString& current = side == ArtworkSide::Front ? record_.image_path : record_.second_image_path;
    if (current == path) return;
    if (side == ArtworkSide::Front) front_file_ = 0;
    edit(Artwork, [&] { current = or_null(path); });
}

void Card::set_thumbnail_color(const QString& name) {
    if (record_.thumbnail_bg_color == name) return;
    record_.thumbnail_bg_color = name;
    emit changed(Color | Unsaved | Edited);
}

// --- Template --------------------------------------------------------------------------------------------------------

void Card::resolve_template() {
    template_choice_ = templates_->find(record_.template_id, record_.template_name);
    if (template_choice_.isNull()) return;
    // Older versions stored only the name: it means the same template.
    const bool is_as_sent = record_.template_id.isEmpty() && record_.marks() == design().latest().typed;
    record_.template_id = template_choice_;
    record_.template_name = templates_->name(template_choice_);
    if (is_as_sent) record_.design.count_as_sent(record_.marks());
}

bool Card::wastes_back_picture() const {
    const TemplateList::Entry* const entry = templates_->entry(template_choice_);
    return !record_.second_image_path.isEmpty() && entry && !entry->prints_back_picture;
}

bool Card::chooses_no_country() const {
    const TemplateList::Entry* const entry = templates_->entry(template_choice_);
    return entry && !entry->chooses_country;
}

void Card::choose_template(const QString& template_id) {
    edit(Template, [&] {
        record_.template_id = template_id;
        record_.template_name = {};
        resolve_template();
    });
}

void Card::follow_templates(SharedTemplateList templates) {
    templates_ = std::move(templates);
    const QString before = template_choice_;
    resolve_template();
    emit changed(template_choice_ == before ? Changes(Template) : Template | Unsaved);  // what can be chosen may be new
}

void Card::take_over(const CardValue& value, const Card& source) {
    switch (value.kind) {
        case CardValue::Template:
            return choose_template(source.template_choice());
        case CardValue::BackgroundColor:
            return set_thumbnail_color(source.record().thumbnail_bg_color);
        case CardValue::Text:
            return set_text(source.language(), value.field, source.text(source.language(), value.field));
    }
}

// --- Undo ------------------------------------------------------------------------------------------------------------

Card::TakenBack Card::take_back(const CardRecord& before, const CardRecord& after) {
    const CardRecord now = record_;
    bool is_whole = true;
    for_each_part([&](Change, auto part_of) {
        const auto part = [&part_of](auto& record) -> decltype(auto) { return std::invoke(part_of, record); };
        is_whole &= put_back(part(record_), part(before), part(after));
    });
    if (differences(record_, now) & Template) is_whole &= take_back_template(before, now);
    const Changes parts = differences(record_, now);
    if (!parts) return is_whole ? TakenBack::All : TakenBack::Nothing;

    if (parts & Design) take_back_status(before);
    emit changed(parts | Unsaved);
    emit changed(Status);  // on its own: a status that is to be saved is written at once
    return is_whole ? TakenBack::All : TakenBack::Part;
}

/// One that was deleted meanwhile would leave the card without any.
bool Card::take_back_template(const CardRecord& before, const CardRecord& now) {
    const bool is_gone = !before.template_id.isEmpty() && templates_->find(before.template_id, {}).isNull();
    const CardRecord& source = is_gone ? now : before;
    record_.template_id = source.template_id;
    record_.template_name = source.template_name;
    resolve_template();
    return !is_gone;
}

/// Only a run that came to its last click would have changed more than the status. What it was before counts again,
/// unless that only told of a run. A card that waits for its turn keeps that, now for its old design; one that is
/// uploaded has nothing more to run.
void Card::take_back_status(const CardRecord& before) {
    const CardStatus::Kind kind = before.automation_status.kind();
    if (kind != CardStatus::None && !before.automation_status.is_final()) return;
    if (status() == CardStatus::Queued && kind != CardStatus::Success) return;
    record_.automation_status = before.automation_status;
    record_.status_note = before.status_note;
}

// --- Its design ------------------------------------------------------------------------------------------------------

void Card::set_design(const KnownDesign& design) {
    if (record_.design == design) return;
    record_.design = design;
    emit changed(Design | Unsaved);
    emit changed(Status | Unsaved);
}

bool Card::take_from_run(const KnownDesign& before, const KnownDesign& after) {
    const bool is_its_own = design().edit_url == before.edit_url || design().edit_url == after.edit_url;
    KnownDesign named = design();
    named.own.reset();
    set_design(is_its_own ? after : after.followed_by(named, false));
    return is_its_own;
}

void Card::learn(const CardRecord& online) {
    set_design(online.design);
    set_status(online.automation_status, online.status_note);
}

Card::DesignIdAnswer Card::apply_design_id(const QString& text) {
    const QString wanted = or_null(text.trimmed());
    const KnownDesign named = KnownDesign::named(wanted);
    typed_design_id_.reset();
    const bool is_valid = wanted.isNull() || named.is_there();
    const bool is_same = named.edit_url == design().edit_url;
    if (!is_valid || (is_same && wanted == design().design_id)) {
        emit changed(Design);  // its field may show something else
        return is_valid ? DesignIdAnswer::Unchanged : DesignIdAnswer::Invalid;
    }
    if (is_same && named.is_there())
        record_.design.design_id = wanted;
    else
        record_.design = design().followed_by(named, !is_in_a_run());
    emit changed(Design | Unsaved | Edited);
    return DesignIdAnswer::Applied;
}

void Card::set_typed_design_id(const QString& text) {
    const std::optional<QString> before = typed_design_id_;
    if (!typed_design_id_) design_id_before_typing_ = design().design_id;
    typed_design_id_ = text;
    if (text == design_id_before_typing_) typed_design_id_.reset();
    if (typed_design_id_ != before) note_typing();
}

void Card::apply_typed_design_id() {
    if (typed_design_id_) apply_design_id(*typed_design_id_);
}

void Card::cancel_edit_mode() {
    typed_design_id_.reset();
    is_to_correct_ = false;
    set_design({});
    if (run_phase_ != RunPhase::Waiting) set_status(CardStatus::None);
}

SentListing Card::listing_to_send() const {
    SentListing listing = is_edit_mode() ? design().sent : SentListing();
    listing.typed = record_.marks();
    listing.template_id = mark_of_name(template_choice_);
    listing.template_marks = templates_->marks(template_choice_);
    return listing;
}

// --- The automation's side -------------------------------------------------------------------------------------------

void Card::set_status(const CardStatus& status, const QString& note) {
    record_.automation_status = status;
    record_.status_note = note;
    outcome_.reset();
    holds_up_run_ = false;
    is_status_restored_ = false;
    progress_ = 0;
    const bool stays = status.is_final() || status.kind() == CardStatus::None;
    emit changed(stays ? Status | Unsaved : Changes(Status));
}

QString Card::status_note() const {
    if (!record_.status_note.isEmpty()) return record_.status_note;
    return is_submission_unproven() ? QString(MAYBE_SUBMITTED) : QString();
}

bool Card::is_submission_unproven() const {
    const CardStatus::Kind kind = status().kind();
    if (kind == CardStatus::Success) return false;
    const bool is_another = design().is_there() && !design().was_sent();  // then the status only tells of the last run
    return (kind == CardStatus::Unproven && !is_another) || design().may_be_submitted || design().is_unproven();
}

/// A correction that was called off is no reason to send it with all others.
bool Card::is_left_out() const {
    const CardStatus::Kind kind = status().kind();
    if (!is_edit_mode()) return kind == CardStatus::Success;
    const bool was_called_off = kind == CardStatus::None || kind == CardStatus::Cancelled;
    return design().was_sent() && (kind == CardStatus::Success || (was_called_off && !is_submission_unproven()));
}

void Card::keep_outcome(const CardStatus& outcome) {
    outcome_ = outcome;
    emit changed(Status | Unsaved);
}

/// A run does not outlive the program. Who loses it in the middle of a submission finds a listing that may be online,
/// not one that was going well or waits for its turn.
CardRecord Card::record_to_store() const {
    CardRecord stored = record_;
    const KnownDesign& own = design().of_listing();  // the run's, whatever the user has named since
    if (status().kind() == CardStatus::Running || status().kind() == CardStatus::Queued)
        stored.automation_status =
            outcome_.value_or(own.may_be_submitted || own.is_unproven() ? CardStatus::Unproven : CardStatus::None);
    if (!status().is_final()) stored.status_note = {};
    return stored;
}

void Card::set_run_phase(RunPhase phase) {
    if (phase == RunPhase::Idle) typed_at_.reset();
    if (is_edit_mode()) is_to_correct_ = phase != RunPhase::Idle && phase != RunPhase::Held;
    if (std::exchange(run_phase_, phase) != phase) emit changed(Run);
}

void Card::show_progress(int percentage, const QString& message) {
    record_.automation_status = CardStatus::running(message);
    record_.status_note = {};
    progress_ = percentage;
    emit changed(Status);
}

// --- The list's side -------------------------------------------------------------------------------------------------

void Card::set_selected(bool selected) {
    if (std::exchange(is_selected_, selected) != selected) emit changed(Selection);
}

void Card::set_open(bool open) {
    if (std::exchange(is_open_, open) != open) emit changed(Opening);
}
