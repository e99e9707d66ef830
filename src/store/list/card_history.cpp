#include "store/list/card_history.h"

#include <QScopedValueRollback>
#include <QSet>

#include <algorithm>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype MOST_STEPS = 50;
constexpr qsizetype MOST_CARDS = 30000;  // each remembers some 2 KB

/// "One has", "3 have"
QString sentence(qsizetype count, const QString& one, const QString& many) {
    if (count == 0) return {};
    return count == 1 ? u" One "_s + one : u" %1 "_s.arg(count) + many;
}

/// Whether what was sent to the marketplace shows the change.
bool shows(const CardRecord& sent, const CardRecord& before, const CardRecord& after) {
    if (before.template_id != after.template_id && sent.template_id == after.template_id) return true;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) {
            const QString& text = after.texts.text(language, field);
            if (text != before.texts.text(language, field) && text == sent.texts.text(language, field)) return true;
        }
    return false;
}

/// A step's texts stay its own when late ones have come over them: its undo brings back what was there first.
void follow_late_texts(const ListingTexts& before, ListingTexts& after, const ListingTexts& earlier,
                       const ListingTexts& now) {
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) {
            const QString& made = after.text(language, field);
            if (made != before.text(language, field) && made == earlier.text(language, field))
                after.set_text(language, field, now.text(language, field));
        }
}

/// Nobody has worked on it, and no run has come to anything. Its template may have got another name.
bool is_untouched(const Card& card, const CardRecord& imported) {
    CardRecord now = card.record();
    if (now.template_id == imported.template_id) now.template_name = imported.template_name;
    const CardStatus::Kind status = card.status().kind();
    if (status == CardStatus::Cancelled || status == CardStatus::Skipped) {
        now.automation_status = imported.automation_status;
        now.status_note = imported.status_note;
    }
    return now == imported && !card.is_in_a_run();
}

}  // namespace

CardHistory::CardHistory(CardDeck& deck, QObject* parent) : QObject(parent), deck_(deck) {
    connect(&deck, &CardDeck::card_sent, this,
            [this](const Card* card, const CardRecord& sent) { note_sent(*card, sent); });
    connect(&deck, &CardDeck::card_changed, this, [this](const Card* card, Card::Changes what) {
        if (what & Card::Edited && !uses_tool_) note_by_hand();
        if (what & Card::Number && (said_.only == card || next_.only == card))
            emit renumbered(said_.text(), next_.text());
    });
    connect(&deck, &CardDeck::removal_failed, this, &CardHistory::note_stayed);
    connect(&deck, &CardDeck::all_let_go, this, [this] {
        steps_.clear();
        tell_done({});
    });
}

// --- What is told ----------------------------------------------------------------------------------------------------

void CardHistory::tell_done(const ListingMessage& what) {
    said_ = what;
    next_ = {};
    emit done(what.text());
}

void CardHistory::tell_outcome(const ListingMessage& outcome, const ListingMessage& next) {
    said_ = outcome;
    next_ = next;
    emit told(outcome.text(), next.text());
}

// --- What is done ----------------------------------------------------------------------------------------------------

void CardHistory::change(const QList<Card*>& cards, const QString& what, const Tool& tool) {
    QList<Card*> there = cards;
    there.removeIf([this](const Card* card) { return !deck_.has_card(card->id); });  // gone while the user was asked
    use(tool, there, what, order_.next());
}

/// A deleted listing gets them, too: it may come back.
void CardHistory::take_texts(int number, Card& card, const QString& what, const Tool& tool) {
    const ListingTexts earlier = card.record().texts;
    use(tool, {&card}, what, number);
    for (Step& step : steps_)
        for (Changed& changed : step.cards)
            if (step.number > number && changed.id == card.id)
                follow_late_texts(changed.before.texts, changed.after.texts, earlier, card.record().texts);
}

void CardHistory::use(const Tool& tool, const QList<Card*>& cards, const QString& what, int number) {
    const QScopedValueRollback using_tool(uses_tool_, true);
    Step step{.kind = Step::Change, .number = number, .what = {}};
    step.cards.reserve(cards.size());
    QList<Card*> changed;
    for (Card* const card : cards) {
        const CardRecord before = card->record();
        tool(*card);
        CardRecord after = card->record();
        if (after == before) continue;
        step.cards.append({card->id, before, std::move(after)});
        changed.append(card);
    }
    if (changed.isEmpty()) return;
    step.what = message_about(what, changed);
    add(step);
}

void CardHistory::remove(const QList<Card*>& cards) {
    QList<Card*> wanted = cards;  // an impatient user: they go when their runs have ended
    wanted.removeIf([](const Card* card) { return card->status() == CardStatus::Cancelling; });
    if (wanted.isEmpty()) return;
    const QString what = message_about(u"%1 deleted."_s, wanted).text();  // by the number that the user has deleted
    Step step{.kind = Step::Removal, .number = order_.next(), .what = {what}};
    for (const Card* const card : std::as_const(wanted)) {
        step.removed.append(card->id);
        if (card->run_phase() == Card::RunPhase::Waiting) step.queued.append(card->id);
    }
    deck_.remove(wanted);
    add(step);
}

void CardHistory::note_import(const QList<Card*>& cards) {
    if (cards.isEmpty()) return;
    Step step{.kind = Step::Import, .number = order_.next(), .what = message_about(u"%1 imported."_s, cards)};
    for (const Card* const card : cards) step.cards.append({card->id, {}, card->record()});
    add(step);
}

/// The newest step stays, however large it is.
void CardHistory::add(const Step& step) {
    const auto next = std::ranges::upper_bound(steps_, step.number, {}, &Step::number);
    const bool is_newest = next == steps_.end();
    if (is_newest && step.kind == Step::Change && !can_take_back(step)) return;  // its listing has gone for good
    steps_.insert(next, step);
    qsizetype count = 0;
    for (qsizetype i = steps_.size() - 1; i >= 0; --i) {
        count += steps_[i].cards.size();
        if (i == steps_.size() - 1 || (count <= MOST_CARDS && steps_.size() - i <= MOST_STEPS)) continue;
        steps_.remove(0, i + 1);
        break;
    }
    if (is_newest) tell_done(step.what);
}

/// What the line says of them is no longer true, and its undo must not reach for the step before.
void CardHistory::note_stayed(const QStringList& ids) {
    const QSet<QString> stayed(ids.begin(), ids.end());
    for (qsizetype place = steps_.size() - 1; place >= 0; --place) {
        Step& step = steps_[place];
        if (step.removed.removeIf([&stayed](const QString& id) { return stayed.contains(id); }) == 0) continue;
        const bool is_told = place == steps_.size() - 1;
        step.what = {step.removed.size() == 1 ? u"One listing deleted."_s
                                              : u"%1 listings deleted."_s.arg(step.removed.size())};
        const bool is_over = step.removed.isEmpty();
        if (is_over && !is_told) steps_.remove(place);  // else the next undo, meant for it, takes nothing back
        QList<Card*> cards;
        for (const QString& id : ids)
            if (Card* const card = deck_.card(id)) cards.append(card);
        if (!is_told || cards.isEmpty()) return;
        const QString what = u"%1 not deleted."_s;
        if (is_over)
            tell_outcome(message_about(what, cards), {});
        else
            tell_done(message_about(what + u' ' + step.what.text(), cards));
        return;
    }
}

void CardHistory::note_sent(const Card& card, const CardRecord& sent) {
    for (Step& step : steps_)
        for (Changed& changed : step.cards)
            if (changed.id == card.id) {
                changed.went_online |= !sent.design.sent_at.isEmpty() && shows(sent, changed.before, changed.after);
                changed.has_new_design |= sent.design.edit_url != changed.before.design.edit_url;
            }
}

// --- And taken back --------------------------------------------------------------------------------------------------

/// Not when the store could not delete it, nor when it was submitted before its run could be stopped.
bool CardHistory::is_removed(const QString& id) const {
    const Card* const card = deck_.card(id);
    return !card || card->status() == CardStatus::Cancelling;
}

bool CardHistory::can_take_back(const Step& step) const {
    return std::ranges::any_of(step.removed, [this](const QString& id) { return is_removed(id); }) ||
           std::ranges::any_of(step.cards, [this](const Changed& changed) { return deck_.has_card(changed.id); });
}

/// -1: none can be taken back.
qsizetype CardHistory::newest_step() const {
    qsizetype i = steps_.size() - 1;
    while (i >= 0 && !can_take_back(steps_[i])) --i;
    return i;
}

QString CardHistory::ask_first() {
    deck_.apply_typed_design_ids();
    if (steps_.isEmpty() || !can_take_back(steps_.last())) return {};
    const Step& step = steps_.last();
    // Who has just asked for texts means these.
    const bool awaits_texts =
        std::exchange(expected_texts_, 0) > step.number && std::ranges::any_of(deck_.cards(), &Card::awaits_texts);
    if (!order_.take_by_hand_since(step.number) && !awaits_texts) return {};
    next_ = step.what;
    return next_.text();
}

void CardHistory::undo() {
    deck_.apply_typed_design_ids();
    const qsizetype place = steps_.size() - 1;
    if (place < 0) return;
    if (!can_take_back(steps_[place])) return tell_outcome({u"Nothing taken back."_s}, find_next());
    Step step = steps_.takeAt(place);
    ListingMessage outcome;
    switch (step.kind) {
        case Step::Change:
            outcome = take_back_change(step);
            if (!step.cards.isEmpty()) steps_.insert(place, step);
            break;
        case Step::Removal:
            outcome = take_back_removal(step);
            break;
        case Step::Import:
            outcome = take_back_import(step);
            break;
    }
    tell_outcome(outcome, find_next());
}

/// What another undo takes back. Steps of which nothing is left are forgotten.
ListingMessage CardHistory::find_next() {
    steps_ = steps_.first(newest_step() + 1);
    return steps_.isEmpty() ? ListingMessage() : steps_.last().what;
}

/// What is left in the step is being uploaded.
ListingMessage CardHistory::take_back_change(Step& step) {
    QList<Card*> done;
    QList<Card*> running;
    QList<Changed> left;
    qsizetype changed_since = 0;
    qsizetype online = 0;
    qsizetype twice_online = 0;
    for (const Changed& changed : std::as_const(step.cards)) {
        Card* const card = deck_.card(changed.id);
        if (!card) continue;
        if (card->is_in_a_run()) {
            running.append(card);
            left.append(changed);
            continue;
        }
        const Card::TakenBack taken_back = card->take_back(changed.before, changed.after);
        const bool had_design = changed.before.is_edit_mode() && !changed.after.is_edit_mode();
        if (had_design && taken_back != Card::TakenBack::All && changed.has_new_design)
            ++twice_online;
        else if (taken_back != Card::TakenBack::All)
            ++changed_since;
        if (taken_back == Card::TakenBack::Nothing) continue;
        if (changed.went_online) ++online;
        done.append(card);
    }
    step.cards = left;
    step.what = message_about(step.what.pattern, running);
    return message_about(
        (done.isEmpty() ? u"Nothing taken back."_s : u"Taken back in %1."_s) +
            sentence(changed_since, u"was changed since and keeps that."_s, u"were changed since and keep that."_s) +
            sentence(running.size(), u"is being uploaded: undo again when that has ended."_s,
                     u"are being uploaded: undo again when that has ended."_s) +
            sentence(online, u"went online meanwhile with what is taken back now."_s,
                     u"went online meanwhile with what is taken back now."_s) +
            sentence(twice_online, u"went online as a new design: its earlier one is there, too."_s,
                     u"went online as new designs: their earlier ones are there, too."_s),
        done);
}

ListingMessage CardHistory::take_back_removal(const Step& step) {
    QStringList removed = step.removed;
    removed.removeIf([this](const QString& id) { return !is_removed(id); });
    const bool have_left = std::ranges::any_of(removed, [this](const QString& id) { return !deck_.has_card(id); });
    deck_.bring_back(removed);
    QList<Card*> back;
    for (const QString& id : std::as_const(removed))
        if (Card* const card = deck_.card(id)) back.append(card);
    if (back.isEmpty()) return {u"The listings cannot be brought back."_s};
    const auto queued =
        std::ranges::count_if(back, [&step](const Card* card) { return step.queued.contains(card->id); });
    const QString verb =
        back.size() == 1 ? (have_left ? u" is back."_s : u" stays."_s) : (have_left ? u" are back."_s : u" stay."_s);
    return message_about(u"%1"_s + verb +
                             sentence(queued, u"was waiting to be uploaded and has to be started again."_s,
                                      u"were waiting to be uploaded and have to be started again."_s),
                         back);
}

ListingMessage CardHistory::take_back_import(const Step& step) {
    QList<Card*> untouched;
    qsizetype touched = 0;
    for (const Changed& changed : step.cards) {
        Card* const card = deck_.card(changed.id);
        if (!card) continue;
        if (is_untouched(*card, changed.after))
            untouched.append(card);
        else
            ++touched;
    }
    const QString removed = untouched.isEmpty()     ? u"Nothing taken back."_s
                            : untouched.size() == 1 ? u"One imported listing removed."_s
                                                    : u"%1 imported listings removed."_s.arg(untouched.size());
    deck_.remove(untouched);
    return {removed + sentence(touched, u"was worked on since and stays."_s, u"were worked on since and stay."_s)};
}
