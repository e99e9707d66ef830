/*
 * Checks cards before a run and words the messages about those that can't start. Missing templates
 * and texts are found at once and reported in a dialog, whereas artworks are checked on a
 * background pool and reported through a callback. The set of searches under way links the two
 * ends of an artwork check: a result whose entry is gone is dropped. Template facts are cached
 * until the store hands out different templates.
 */
#include "uploader/card_inspection.h"

#include "foundation/background_task.h"
#include "foundation/task_pools.h"
#include "uploader/failure_reports.h"
#include "widgets/info_dialog.h"

#include <QPointer>

#include <algorithm>

using namespace Qt::StringLiterals;

CardInspection::CardInspection(const CardDeck& deck, const TemplateStore& templates, QWidget* page)
    : deck_(deck), templates_(templates), page_(page) {}

// Works out the facts on the first request for a template and keeps them for later cards with the
// same choice. Use the returned reference before the next call, which may clear the cache or move
// its entries.
const TemplateFacts& CardInspection::facts_of(const Card& card) const {
    if (known_templates_ != templates_.templates()) {
        known_templates_ = templates_.templates();
        facts_.clear();
    }
    const QString id = card.template_choice();
    auto facts = facts_.constFind(id);
    if (facts == facts_.constEnd()) facts = facts_.insert(id, TemplateFacts(known_templates_->value(id)));
    return *facts;
}

/// Gives the cards that are still there with what is wrong with their artworks, a little later. `single` is the card
/// that shall run alone, null for Run All.
void CardInspection::check_artworks(const Card* single, const QList<Card*>& cards,
                                    const std::function<void(const QList<CheckedCard>&)>& answer) {
    // A repeated request is ignored while the first is under way, and its `answer` is never
    // called. Run All has the key null, so it and single cards don't block each other.
    if (searches_.contains(single)) return;
    searches_.insert(single);
    // Copies the records on the calling thread, so that the background task never touches the
    // cards, which may change or be deleted meanwhile.
    QList<CardRecord> records;
    for (const Card* const card : cards) records.append(card->record());
    run_in_background(
        pools::files(), this,
        [records] {
            QList<run_checks::ArtworkProblem> problems;
            for (const CardRecord& record : records) problems.append(run_checks::check_artworks(record));
            return problems;
        },
        [this, single, wanted = QList<QPointer<Card>>(cards.begin(), cards.end()),
         answer](const QList<run_checks::ArtworkProblem>& problems) {
            // The entry goes before `answer` is called, so the callback may start another check
            // for the same key.
            if (!searches_.remove(single)) return;  // everything was cancelled meanwhile
            QList<CheckedCard> checked;
            // Problems are in the order of the cards, so the index pairs them. If the second of
            // three cards was deleted, its pointer is null and the answer holds the first and
            // third, each with its own problem.
            for (qsizetype i = 0; i < problems.size(); ++i)
                if (wanted[i]) checked.append({wanted[i], problems[i]});
            log_failures([&] { answer(checked); });
        });
}

/// For the messages about Run All; empty when there is nothing.
QString CardInspection::cards_to_look_at() const {
    return (left_out_cards() + u'\n' + cards_with_unusable_artwork()).trimmed();
}

/// Why Run All has taken none of the cards.
QString CardInspection::what_listings_lack() const {
    if (deck_.cards().isEmpty()) return u"The list is empty. Add a listing with \"New Listing\"."_s;
    QList<Card*> uploaded;
    QList<Card*> without_image;
    for (Card* const card : deck_.cards()) {
        // Must match the condition in cards_with_unusable_artwork(), or a card would be listed
        // twice or not at all. A skipped card without a note counts as one without an image.
        const bool is_skipped = card->status().kind() == CardStatus::Skipped && !card->status_note().isEmpty();
        if (card->is_submission_unproven() || is_skipped) continue;  // cards_to_look_at() tells of them
        (card->status().kind() == CardStatus::Success ? uploaded : without_image).append(card);
    }
    QStringList lines;
    if (!without_image.isEmpty())
        lines.append(u"Without an image, or its file is gone: %1."_s.arg(numbers_of(without_image)));
    if (!uploaded.isEmpty()) lines.append(u"Uploaded already: %1."_s.arg(numbers_of(uploaded)));
    lines.append(cards_to_look_at());
    // Trimming removes the line break that remains when there are no cards to look at.
    return lines.join(u'\n').trimmed();
}

QString CardInspection::cards_with_unusable_artwork() const {
    QList<Card*> cards = deck_.cards();
    cards.removeIf(
        [](const Card* card) { return card->status().kind() != CardStatus::Skipped || card->status_note().isEmpty(); });
    if (cards.isEmpty()) return {};
    return u"Skipped because of their artwork: %1. Point at a card's status to read the reason."_s.arg(
        numbers_of(cards));
}

QString CardInspection::left_out_cards() const {
    QList<Card*> cards = deck_.cards();
    cards.removeIf([](const Card* card) { return !card->is_submission_unproven(); });
    if (cards.isEmpty()) return {};
    return u"Run All leaves out what may already have been submitted: %1. Check the marketplace before you run it again."_s
        .arg(numbers_of(cards));
}

/// Tells the first thing that keeps one of the cards from running, and gives that card.
Card* CardInspection::find_incomplete_card(const QList<Card*>& cards) const {
    QList<Card*> without_template = cards;
    // Templates are checked for all cards before any texts. Only a null choice counts as missing.
    without_template.removeIf([](const Card* card) { return !card->template_choice().isNull(); });
    if (!without_template.isEmpty()) {
        // A closed card doesn't show its template: in a long list nobody would find the one.
        InfoDialog::show_message(page_, u"Template Required"_s,
                                 u"Please select a template or choose 'Custom settings'."_s,
                                 {.details = u"Listings without a template: "_s + numbers_of(without_template)});
        return without_template.first();
    }
    // The check itself shows the message, so the search must stop at the first failure: if the
    // second and fifth cards lack texts, the user sees one dialog, about the second.
    const auto incomplete =
        std::ranges::find_if_not(cards, [this](const Card* card) { return validate_brand_title_for_card(*card); });
    return incomplete == cards.end() ? nullptr : *incomplete;
}

// Returns true silently if the card has the texts that its template needs; otherwise, tells the
// user which are missing.
bool CardInspection::validate_brand_title_for_card(const Card& card) const {
    const QStringList missing = run_checks::missing_texts(card.record().texts, facts_of(card).needs);
    if (missing.isEmpty()) return true;
    InfoDialog::show_message(
        page_, u"Brand or Title Required"_s,
        u"Listing #%1 cannot start until the required fields are filled for the marketplaces chosen in its template."_s
            .arg(card.number()),
        {.details = missing.join(u'\n'),
         .icon_name = u"fa5s.exclamation-circle"_s,
         .icon_color = AppConfig::WARNING_COLOR});
    return false;
}
