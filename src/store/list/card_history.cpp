#include "store/list/card_history.h"

#include <QScopedValueRollback>
#include <QSet>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype MAX_STEPS = 50;
constexpr qsizetype MAX_CARDS = 30000;  // in all steps together; each card takes about 2 KB of memory

/// Returns a sentence to append to a message: a space, the count, and `one` or `many`, such as " 3 have changed."
/// Returns an empty string if the count is 0.
QString count_sentence(qsizetype count, const QString& one, const QString& many) {
    if (count == 0) return {};
    return count == 1 ? u" One "_s + one : u" %1 "_s.arg(count) + many;
}

/// Returns whether the submitted record `sent` contains the template or any text that an undoable change has set.
/// `before` and `after` are the card's records before and after that change.
bool contains_change(const CardRecord& sent, const CardRecord& before, const CardRecord& after) {
    if (before.template_id != after.template_id && sent.template_id == after.template_id) return true;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) {
            const QString& text = after.texts.text(language, field);
            if (text != before.texts.text(language, field) && text == sent.texts.text(language, field)) return true;
        }
    return false;
}

/// Updates the texts recorded in an undo step after texts from an online service have overwritten them in the card.
/// Otherwise, undoing the step would mistake the service's texts for edits by the user, and keep them.
void adopt_late_texts(const ListingTexts& before, ListingTexts& after, const ListingTexts& overwritten,
                      const ListingTexts& now) {
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) {
            const QString& text = after.text(language, field);
            if (text != before.text(language, field) && text == overwritten.text(language, field))
                after.set_text(language, field, now.text(language, field));
        }
}

/// Returns whether a card has the same record as after its import, and isn't in a run. Ignores a new name of its
/// template, and the status of a cancelled or skipped run.
bool is_untouched(const Card& card, const CardRecord& imported) {
    CardRecord now = card.record();
    if (now.template_id == imported.template_id) now.template_name = imported.template_name;
    const CardStatus::Kind status = card.status().kind();
    if (status == CardStatus::Cancelled || status == CardStatus::Skipped) {
        now.automation_status = imported.automation_status;
        now.status_note = imported.status_note;
    }
    return now == imported && !card.is_in_run();
}

}  // namespace

CardHistory::CardHistory(CardDeck& deck, QObject* parent) : QObject(parent), deck_(deck) {
    connect(&deck, &CardDeck::card_submitted, this,
            [this](const Card* card, const CardRecord& sent) { record_submission(*card, sent); });
    connect(&deck, &CardDeck::card_changed, this, [this](const Card* card, Card::Changes what) {
        if (what & Card::Edited && !is_applying_) record_manual_edit();
        if (what & Card::Number && (message_.only == card || next_.only == card))
            emit message_changed(message_.text(), next_.text());
    });
    connect(&deck, &CardDeck::removal_failed, this, &CardHistory::on_removal_failed);
    connect(&deck, &CardDeck::unloaded, this, [this] {
        steps_.clear();
        announce_undo({});
    });
}

// --- Messages --------------------------------------------------------------------------------------------------------

void CardHistory::announce_undo(const ListingMessage& description) {
    message_ = description;
    next_ = {};
    emit undo_available(description.text());
}

void CardHistory::announce_outcome(const ListingMessage& outcome, const ListingMessage& next) {
    message_ = outcome;
    next_ = next;
    emit message_ready(outcome.text(), next.text());
}

// --- Recording steps -------------------------------------------------------------------------------------------------

void CardHistory::apply(const QList<Card*>& cards, const QString& description, const Edit& edit) {
    QList<Card*> present = cards;
    // The user may have deleted some of the cards while a dialog was open.
    present.removeIf([this](const Card* card) { return !deck_.has_card(card->id); });
    apply_edit(edit, present, description, order_.next());
}

/// Applies the edit even if the listing has been deleted, since the user may restore it.
void CardHistory::apply_texts(int number, Card& card, const QString& description, const Edit& edit) {
    const ListingTexts overwritten = card.record().texts;
    apply_edit(edit, {&card}, description, number);
    for (Step& step : steps_)
        for (ChangedCard& changed : step.cards)
            if (step.number > number && changed.id == card.id)
                adopt_late_texts(changed.before.texts, changed.after.texts, overwritten, card.record().texts);
}

void CardHistory::apply_edit(const Edit& edit, const QList<Card*>& cards, const QString& description, int number) {
    const QScopedValueRollback applying(is_applying_, true);
    Step step{.kind = Step::Change, .number = number, .description = {}};
    step.cards.reserve(cards.size());
    QList<Card*> changed;
    for (Card* const card : cards) {
        const CardRecord before = card->record();
        edit(*card);
        CardRecord after = card->record();
        if (after == before) continue;
        step.cards.append({card->id, before, std::move(after)});
        changed.append(card);
    }
    if (changed.isEmpty()) return;
    step.description = message_about(description, changed);
    add(step);
}

void CardHistory::remove(const QList<Card*>& cards) {
    QList<Card*> to_remove = cards;
    // Skips cards that the user has already deleted, but whose run has not ended yet.
    to_remove.removeIf([](const Card* card) { return card->status() == CardStatus::Cancelling; });
    if (to_remove.isEmpty()) return;
    // Stored as plain text, so that the message keeps the number that the card had when it was deleted.
    const QString description = message_about(u"%1 deleted."_s, to_remove).text();
    Step step{.kind = Step::Removal, .number = order_.next(), .description = {description}};
    for (const Card* const card : std::as_const(to_remove)) {
        step.removed.append(card->id);
        if (card->run_phase() == Card::RunPhase::Waiting) step.queued.append(card->id);
    }
    deck_.remove(to_remove);
    add(step);
}

void CardHistory::record_import(const QList<Card*>& cards) {
    if (cards.isEmpty()) return;
    Step step{.kind = Step::Import, .number = order_.next(), .description = message_about(u"%1 imported."_s, cards)};
    for (const Card* const card : cards) step.cards.append({card->id, {}, card->record()});
    add(step);
}

/// Inserts a step, keeping the steps sorted by number. If there are then more than MAX_STEPS steps or MAX_CARDS cards,
/// drops the oldest steps, but never the newest one.
void CardHistory::add(const Step& step) {
    const auto next = std::ranges::upper_bound(steps_, step.number, {}, &Step::number);
    const bool is_newest = next == steps_.end();
    // No step is needed if an online service has returned texts for a listing that was deleted and can't be restored.
    if (is_newest && step.kind == Step::Change && !can_undo_step(step)) return;
    steps_.insert(next, step);
    qsizetype count = 0;
    for (qsizetype i = steps_.size() - 1; i >= 0; --i) {
        count += steps_[i].cards.size();
        if (i == steps_.size() - 1 || (count <= MAX_CARDS && steps_.size() - i <= MAX_STEPS)) continue;
        steps_.remove(0, i + 1);
        break;
    }
    if (is_newest) announce_undo(step.description);
}

/// Corrects the undo step and the message of a deletion that has failed for the listings `ids`.
void CardHistory::on_removal_failed(const QStringList& ids) {
    const QSet<QString> kept(ids.begin(), ids.end());
    for (qsizetype position = steps_.size() - 1; position >= 0; --position) {
        Step& step = steps_[position];
        if (step.removed.removeIf([&kept](const QString& id) { return kept.contains(id); }) == 0) continue;
        const bool is_newest = position == steps_.size() - 1;
        step.description = {step.removed.size() == 1 ? u"One listing deleted."_s
                                                     : u"%1 listings deleted."_s.arg(step.removed.size())};
        const bool is_empty = step.removed.isEmpty();
        // If none of the listings could be deleted, the step is empty. If it is also the newest, keep it: the user's
        // next undo is meant for the failed deletion, and must not revert an earlier step.
        if (is_empty && !is_newest) steps_.remove(position);
        QList<Card*> cards;
        for (const QString& id : ids)
            if (Card* const card = deck_.card(id)) cards.append(card);
        if (!is_newest || cards.isEmpty()) return;
        const QString not_deleted = u"%1 not deleted."_s;
        if (is_empty)
            announce_outcome(message_about(not_deleted, cards), {});
        else
            announce_undo(message_about(not_deleted + u' ' + step.description.text(), cards));
        return;
    }
}

void CardHistory::record_submission(const Card& card, const CardRecord& sent) {
    for (Step& step : steps_)
        for (ChangedCard& changed : step.cards)
            if (changed.id == card.id) {
                changed.was_uploaded |=
                    !sent.design.sent_at.isEmpty() && contains_change(sent, changed.before, changed.after);
                changed.has_new_design |= sent.design.edit_url != changed.before.design.edit_url;
            }
}

// --- Undo ------------------------------------------------------------------------------------------------------------

/// Returns whether a card was deleted, or will be after its run. Returns false if the store could not delete it, or if
/// it was submitted before its run could be cancelled.
bool CardHistory::is_removed(const QString& id) const {
    const Card* const card = deck_.card(id);
    return !card || card->status() == CardStatus::Cancelling;
}

bool CardHistory::can_undo_step(const Step& step) const {
    return std::ranges::any_of(step.removed, [this](const QString& id) { return is_removed(id); }) ||
           std::ranges::any_of(step.cards, [this](const ChangedCard& changed) { return deck_.has_card(changed.id); });
}

/// Returns the index of the newest step that can be undone, or -1.
qsizetype CardHistory::newest_step() const {
    qsizetype i = steps_.size() - 1;
    while (i >= 0 && !can_undo_step(steps_[i])) --i;
    return i;
}

QString CardHistory::take_undo_confirmation() {
    deck_.apply_typed_design_ids();
    if (steps_.isEmpty() || !can_undo_step(steps_.last())) return {};
    const Step& step = steps_.last();
    // Ask before undoing a step that is older than a pending request for texts: the user may expect Ctrl+Z to revert
    // the requested texts instead.
    const bool awaits_texts =
        pending_text_step_ > step.number && std::ranges::any_of(deck_.cards(), &Card::awaits_texts);
    if (awaits_texts) pending_text_step_ = 0;
    if (!order_.take_manual_edit_since(step.number) && !awaits_texts) return {};
    next_ = step.description;
    return next_.text();
}

void CardHistory::undo() {
    deck_.apply_typed_design_ids();
    const qsizetype newest = steps_.size() - 1;
    if (newest < 0) return;
    if (!can_undo_step(steps_[newest])) {
        announce_outcome({u"Nothing was undone."_s}, advance_to_next_step());
        return;
    }
    Step step = steps_.takeAt(newest);
    ListingMessage outcome;
    switch (step.kind) {
        case Step::Change:
            outcome = undo_change(step);
            if (!step.cards.isEmpty()) steps_.insert(newest, step);
            break;
        case Step::Removal:
            outcome = undo_removal(step);
            break;
        case Step::Import:
            outcome = undo_import(step);
            break;
    }
    announce_outcome(outcome, advance_to_next_step());
}

/// Drops the newest steps until one can be undone. Returns the description of that step, or an empty one if no step is
/// left.
ListingMessage CardHistory::advance_to_next_step() {
    steps_ = steps_.first(newest_step() + 1);
    return steps_.isEmpty() ? ListingMessage() : steps_.last().description;
}

/// Calls Card::revert() for the cards that are still in the list, except those in a run. These stay in the step, so
/// that they can be reverted later.
ListingMessage CardHistory::undo_change(Step& step) {
    QList<Card*> reverted;
    QList<Card*> running;
    QList<ChangedCard> remaining;
    qsizetype changed_since = 0;
    qsizetype uploaded = 0;
    qsizetype uploaded_twice = 0;
    for (const ChangedCard& changed : std::as_const(step.cards)) {
        Card* const card = deck_.card(changed.id);
        if (!card) continue;
        if (card->is_in_run()) {
            running.append(card);
            remaining.append(changed);
            continue;
        }
        const Card::RevertResult result = card->revert(changed.before, changed.after);
        const bool had_design = changed.before.is_edit_mode() && !changed.after.is_edit_mode();
        if (had_design && result != Card::RevertResult::All && changed.has_new_design)
            ++uploaded_twice;
        else if (result != Card::RevertResult::All)
            ++changed_since;
        if (result == Card::RevertResult::Nothing) continue;
        if (changed.was_uploaded) ++uploaded;
        reverted.append(card);
    }
    step.cards = remaining;
    step.description = message_about(step.description.pattern, running);
    const QString still_online = u"had already been uploaded, so the marketplace still has these changes."_s;
    return message_about(
        (reverted.isEmpty() ? u"Nothing was undone."_s : u"Undone in %1."_s) +
            count_sentence(changed_since, u"has newer changes, which were kept."_s,
                           u"have newer changes, which were kept."_s) +
            count_sentence(running.size(), u"is being uploaded. Undo again when it has finished."_s,
                           u"are being uploaded. Undo again when they have finished."_s) +
            count_sentence(uploaded, still_online, still_online) +
            count_sentence(uploaded_twice, u"was uploaded as a new design. Its earlier design is still online."_s,
                           u"were uploaded as new designs. Their earlier designs are still online."_s),
        reverted);
}

ListingMessage CardHistory::undo_removal(const Step& step) {
    QStringList removed = step.removed;
    removed.removeIf([this](const QString& id) { return !is_removed(id); });
    const bool were_deleted = std::ranges::any_of(removed, [this](const QString& id) { return !deck_.has_card(id); });
    deck_.restore(removed);
    QList<Card*> restored;
    for (const QString& id : std::as_const(removed))
        if (Card* const card = deck_.card(id)) restored.append(card);
    if (restored.isEmpty()) return {u"The listings can't be restored."_s};
    const auto queued =
        std::ranges::count_if(restored, [&step](const Card* card) { return step.queued.contains(card->id); });
    return message_about((were_deleted ? u"%1 restored."_s : u"%1 will be kept."_s) +
                             count_sentence(queued, u"was in the queue. Start it again to upload it."_s,
                                            u"were in the queue. Start them again to upload them."_s),
                         restored);
}

ListingMessage CardHistory::undo_import(const Step& step) {
    QList<Card*> untouched;
    qsizetype changed_since = 0;
    for (const ChangedCard& changed : step.cards) {
        Card* const card = deck_.card(changed.id);
        if (!card) continue;
        if (is_untouched(*card, changed.after))
            untouched.append(card);
        else
            ++changed_since;
    }
    deck_.remove(untouched);
    QString removed = u"Nothing was undone."_s;
    if (untouched.size() == 1) removed = u"One imported listing removed."_s;
    if (untouched.size() > 1) removed = u"%1 imported listings removed."_s.arg(untouched.size());
    return {removed + count_sentence(changed_since, u"has changed since and was kept."_s,
                                     u"have changed since and were kept."_s)};
}
