#include "queue/run_eligibility.h"

#include "automation/design/country_names.h"
#include "automation/run/automation_settings.h"
#include "foundation/background_task.h"
#include "foundation/task_pools.h"
#include "queue/run_checks.h"
#include "store/list/listing_numbers.h"
#include "store/list/unsent_changes.h"

#include <QDir>
#include <QFileInfo>
#include <QMap>

#include <array>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int PATIENCE_MS = 5000;
constexpr auto PATIENCE_FOR_ALL = 5s;  // with a store that another program holds
constexpr auto PATIENCE_FOR_ONE = 500ms;

const QString PARAGRAPH_BREAK = u"\n\n"_s;

const QString CORRECTED_DRAFTS =
    u"Corrected drafts stay drafts. One that you have published on the marketplace since will be a draft again."_s;

/// What the user reads of the cards that Run All has left out.
QString describe(Obstacle::Kind kind, const QList<Card*>& cards) {
    switch (kind) {
        case Obstacle::NoArtwork:
            return u"Without an image, or its file is gone: %1."_s.arg(numbers_of(cards));
        case Obstacle::MaybeSubmitted:
            return u"Run All leaves out what may already have been submitted: %1. Check the marketplace before you run it again."_s
                .arg(numbers_of(cards));
        case Obstacle::UnusableArtwork:
            return u"Skipped because of their artwork: %1. Point at a card's status to read the reason."_s.arg(
                numbers_of(cards));
        default:
            return {};
    }
}

/// The folders of a listing's artworks, one a line.
QString folders_of(const CardRecord& record) {
    QStringList folders;
    for (const QString& path : {record.image_path, record.second_image_path})
        if (!path.isEmpty()) folders.append(QDir::toNativeSeparators(QFileInfo(path).path()));
    folders.removeDuplicates();
    return folders.join(u'\n');
}

}  // namespace

CardInspection::CardInspection(const QSettings& settings, CardDeck& deck, const TemplateStore& templates)
    : settings_(settings), deck_(deck), templates_(templates) {
    connect(&deck, &CardDeck::cards_removed, this, [this](const QList<Card*>& cards) {
        for (const Card* const card : cards) {
            artworks_.remove(card);
            agreed_drafts_.remove(card);
            agreed_repeats_.remove(card);
        }
    });
}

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

// --- Why a card does not run -----------------------------------------------------------------------------------------

/// Run All passes over a card that is uploaded or has no artwork, whatever else it lacks. A card that runs alone has to
/// be complete before anything else matters.
Obstacle CardInspection::obstacle_of(const Card& card, Start start) const {
    if (start == Start::Turn) return obstacle_at_turn(card);
    if (card.run_phase() != Card::RunPhase::Idle) return {Obstacle::InQueue};
    const bool is_single = start == Start::Single;
    const bool is_done = !is_single && card.is_left_out();
    const bool is_unproven = card.design().may_be_submitted || card.is_submission_unproven();
    const Obstacle submission{is_done ? Obstacle::Uploaded : is_unproven ? Obstacle::MaybeSubmitted : Obstacle::None};
    const Obstacle artwork = artworks_.value(&card);
    const Obstacle gap = find_gap(card);
    for (const Obstacle& each : is_single ? std::array{gap, artwork, submission} : std::array{submission, artwork, gap})
        if (each.kind != Obstacle::None) return each;
    return {};
}

/// With texts under way, the old ones would go online while the card shows the new ones, or half a sentence.
Obstacle CardInspection::obstacle_at_turn(const Card& card) const {
    if (card.awaits_texts() || card.is_being_typed()) return {Obstacle::AwaitsTexts};
    const bool may_be_repeated = card.design().may_be_submitted && !agreed_repeats_.contains(&card);
    if (may_be_repeated || card.has_lost_design()) return {Obstacle::MaybeSubmitted};
    if (may_unpublish(card) && agreed_drafts_.value(&card) != card.design().edit_url) return {Obstacle::UnaskedDraft};
    if (const auto offers = unasked_offers(card); !offers.empty()) return {Obstacle::UnaskedOffers, offer_text(offers)};
    if (const QString reason = find_missed_texts(card); !reason.isEmpty()) return {Obstacle::OldTexts, reason};
    return find_gap(card);
}

/// Only languages that go online matter. Where the template names no country, that may be any.
QString CardInspection::find_missed_texts(const Card& card) const {
    QStringList languages;
    for (const TemplateFacts::Need& need : needed_texts(card)) languages.append(need.language);
    for (const auto& [language, reason] : card.missed_texts().asKeyValueRange())
        if (facts_of(card).offers.empty() || languages.contains(language_code(language))) return reason;
    return {};
}

Obstacle CardInspection::find_gap(const Card& card) const {
    const QString choice = card.template_choice();
    // One that is deleted on another page stays chosen until the list is shown again.
    const bool is_there = choice == CUSTOM_SETTINGS_ID || templates_.templates()->contains(choice);
    if (choice.isEmpty() || !is_there) return {Obstacle::NoTemplate};
    const QStringList missing = run_checks::missing_texts(card.record().texts, needed_texts(card));
    return missing.isEmpty() ? Obstacle() : Obstacle{Obstacle::TextsMissing, missing.join(u'\n')};
}

QList<TemplateFacts::Need> CardInspection::needed_texts(const Card& card) const {
    return facts_of(card).needs_when(USE_MARKETPLACE_TRANSLATION.read(settings_));
}

int CardInspection::language_to_complete(const Card& card) const {
    return run_checks::language_to_complete(card.record().texts, needed_texts(card));
}

QStringList CardInspection::complaints_about_artwork(const Card& card) const {
    const Obstacle artwork = artworks_.value(&card);
    return artwork.kind == Obstacle::None && !artwork.details.isEmpty() ? artwork.details.split(u'\n') : QStringList();
}

// --- The look before a start -----------------------------------------------------------------------------------------

void CardInspection::look_at_artworks(const Card* single, const QList<Card*>& cards, const Answer& answer) {
    if (searches_.contains(single)) return;
    Search search{single, ++last_search_, {cards.begin(), cards.end()}, {}, answer};
    for (const Card* const card : cards) search.records.append(card->record());
    searches_.insert(single, search.number);
    emit searching(true);
    const auto progress = std::make_shared<int>(0);
    const QPointer<QTimer> silence = watch_silence(search, progress);
    run_in_background(
        pools::pictures(), this,
        [records = search.records](const TaskControl& control) {
            QList<Obstacle> findings;
            for (const CardRecord& record : records) {
                control.report(static_cast<int>(findings.size()), static_cast<int>(records.size()));
                findings.append(run_checks::check_artworks(record));
            }
            return findings;
        },
        [this, search, silence](const QList<Obstacle>& findings) {
            silence->deleteLater();
            deck_.earlier_listings().when_known(search.single ? PATIENCE_FOR_ONE : PATIENCE_FOR_ALL,
                                                [this, alive = QPointer(this), search, findings] {
                                                    if (alive) finish(search, findings);
                                                });
        },
        [progress, silence](int done, int) {
            *progress = done;
            if (silence) silence->start();
        });
}

/// Tells of a folder that does not answer. It is started with each picture.
QTimer* CardInspection::watch_silence(const Search& search, const std::shared_ptr<const int>& progress) {
    auto* const silence = new QTimer(this);
    silence->setSingleShot(true);
    silence->setInterval(PATIENCE_MS);
    silence->callOnTimeout(this, [this, search, progress] {
        if (!is_wanted(search)) return;
        emit searching(false);  // the message says it, and the wait may be long
        emit waiting_for(folders_of(search.records[*progress]));
    });
    return silence;
}

void CardInspection::finish(const Search& search, const QList<Obstacle>& findings) {
    if (!is_wanted(search)) return;  // everything was cancelled meanwhile
    searches_.remove(search.single);
    emit searching(is_under_way());
    QList<Card*> present;
    for (qsizetype i = 0; i < findings.size(); ++i) {
        Card* const card = search.cards[i];
        if (!card || !deck_.has_card(card->id)) continue;
        artworks_.insert(card, findings[i]);
        if (!card->design().of_listing().was_sent_after(search.records[i].design.of_listing())) present.append(card);
    }
    log_failures([&] { search.answer(present); });
}

void CardInspection::give_up() {
    searches_.clear();
    emit searching(false);
}

// --- For the messages about Run All ----------------------------------------------------------------------------------

/// Why Run All has taken none of the cards.
QString CardInspection::what_listings_lack() const {
    if (deck_.cards().isEmpty()) return u"The list is empty. Add a listing with \"New Listing\"."_s;
    return list_cards(deck_.cards(), {Obstacle::MaybeSubmitted, Obstacle::UnusableArtwork},
                      {Obstacle::NoArtwork, Obstacle::Uploaded});
}

QString CardInspection::cards_to_look_at(const QList<Card*>& cards) const {
    return list_cards(cards, {Obstacle::MaybeSubmitted, Obstacle::UnusableArtwork});
}

QString CardInspection::list_cards(const QList<Card*>& cards, const QList<Obstacle::Kind>& first,
                                   const QList<Obstacle::Kind>& rest) const {
    QMap<Obstacle::Kind, QList<Card*>> by_kind;
    for (Card* const card : cards) by_kind[obstacle_of(*card).kind].append(card);
    QStringList lines;
    const auto add = [&](const QList<Obstacle::Kind>& kinds) {
        for (const Obstacle::Kind kind : kinds)
            if (by_kind.contains(kind))
                lines.append(kind == Obstacle::Uploaded ? describe_uploaded(by_kind[kind])
                                                        : describe(kind, by_kind[kind]));
    };
    add(first);
    QList<Card*> changed = cards;
    changed.removeIf([](const Card* card) { return !UnsentChanges(*card).has_unfinished_edit(); });
    if (!changed.isEmpty()) lines.append(u"Changed, not sent: %1."_s.arg(numbers_of(changed)));
    if (std::ranges::any_of(changed, [](const Card* card) {
            return card->is_edit_mode() && !UnsentChanges(*card).are_texts_skipped();
        }))
        lines.last() += u" \"Run Edit Listing\" sends the changes."_s;
    add(rest);
    return lines.join(u'\n');
}

/// Who saved drafts first and wants to publish by now would take them for published.
QString CardInspection::describe_uploaded(const QList<Card*>& cards) const {
    QList<Card*> drafts;
    QList<Card*> others;
    for (Card* const card : cards)
        (publishes() && card->is_edit_mode() && card->design().is_draft() ? drafts : others).append(card);
    QStringList lines;
    if (!drafts.isEmpty())
        lines.append(
            u"Uploaded already, as drafts: %1. \"Run Edit Listing\" publishes them."_s.arg(numbers_of(drafts)));
    if (!others.isEmpty()) lines.append(u"Uploaded already: %1."_s.arg(numbers_of(others)));
    return lines.join(u'\n');
}

// --- What the user has to agree to -----------------------------------------------------------------------------------

bool CardInspection::publishes() const { return SUBMIT_ACTION.read(settings_) == u"publish"; }

bool CardInspection::may_unpublish(const Card& card) const { return !publishes() && card.design().may_be_published(); }

/// Nobody knows whether the user has published the draft on the marketplace since.
bool CardInspection::is_unasked_correction(const Card& card) const {
    const KnownDesign& design = card.design();
    return !are_corrections_agreed_ && !publishes() && design.is_there() && design.is_draft() && !design.is_early;
}

/// An edit takes nothing out: what a draft has got once goes on sale with it.
OrderedMap<QStringList> CardInspection::unasked_offers(const Card& card) const {
    const KnownDesign& design = card.design();
    const bool has_template = templates_.templates()->contains(card.template_choice());
    if (!publishes() || !design.may_be_draft() || !has_template) return {};
    OrderedMap<QStringList> offers;
    QStringList products = design.sent.offers.keys();
    products.sort();  // what is equal is told in one
    for (const QString& product : products) {
        const QStringList expected = facts_of(card).offers.value(product) + agreed_offers_.value(product);
        QStringList markets = design.sent.offered_markets(product);
        markets.removeIf([&expected](const QString& market) { return expected.contains(market); });
        markets.sort();
        if (!markets.isEmpty()) offers.set(product, markets);
    }
    return offers;
}

QueueQuestion CardInspection::question_about(Card& card) const {
    QueueQuestion question;
    const auto add = [&question](const QString& title, const QString& text, const QString& confirm_text) {
        if (question.text.isEmpty())
            question = {title, text, confirm_text};
        else
            question.text += PARAGRAPH_BREAK + text;
    };
    if (obstacle_of(card, Start::Single).kind == Obstacle::MaybeSubmitted)
        add(u"Run Again?"_s, MAYBE_SUBMITTED, u"Run Again"_s);
    if (const QString text = sent_before({&card}); !text.isEmpty())
        add(u"Run This Listing?"_s, text, u"Run This Listing"_s);
    if (may_unpublish(card))
        add(u"Save as a Draft?"_s, u"The design may already be published. This run will turn it back into a draft."_s,
            u"Save as a Draft"_s);
    if (is_unasked_correction(card)) add(u"Save as a Draft?"_s, CORRECTED_DRAFTS, u"Save as a Draft"_s);
    if (const auto offers = unasked_offers(card); !offers.empty())
        add(u"Publish?"_s,
            u"The draft was saved with what its template no longer has: %1. That goes on sale, too, unless you have taken it out on the marketplace."_s
                .arg(offer_text(offers)),
            u"Publish"_s);
    return question;
}

QString CardInspection::to_be_confirmed(const QList<Card*>& ready,
                                        const std::function<bool(const Card&)>& is_hidden) const {
    const auto hidden = std::ranges::count_if(ready, [&is_hidden](const Card* card) { return is_hidden(*card); });
    const auto drafts = std::ranges::count_if(ready, [this](const Card* card) { return may_unpublish(*card); });
    QList<Card*> with_old_texts = ready;
    with_old_texts.removeIf([this](const Card* card) { return find_missed_texts(*card).isEmpty(); });
    QStringList facts{sent_before(ready)};
    if (!with_old_texts.isEmpty())
        facts.append(u"New texts for %1 did not come. The old ones will go online."_s.arg(numbers_of(with_old_texts)));
    if (hidden > 0 && ready.size() == 1)
        facts.append(u"One listing will be uploaded. It is not in view."_s);
    else if (hidden > 0)
        facts.append(u"%1 listings will be uploaded, %2 not in view."_s.arg(ready.size())
                         .arg(hidden == 1 ? u"one of them is"_s : u"%1 of them are"_s.arg(hidden)));
    if (drafts == 1) facts.append(u"One design may already be published. This run will turn it back into a draft."_s);
    if (drafts > 1)
        facts.append(u"%1 designs may already be published. This run will turn them back into drafts."_s.arg(drafts));
    if (std::ranges::any_of(ready, [this](const Card* card) { return is_unasked_correction(*card); }))
        facts.append(CORRECTED_DRAFTS);
    facts.append(offers_beside_templates(ready));
    facts.removeAll(QString());
    return facts.join(PARAGRAPH_BREAK);
}

/// A run would put the same designs online twice.
QString CardInspection::sent_before(const QList<Card*>& cards) const {
    const bool are_any_new =
        !std::ranges::all_of(cards, [](const Card* card) { return card->design().may_be_online(); });
    if (are_any_new && !deck_.earlier_listings().are_known())
        return u"The stored listings can't be read now, so nobody knows %1 uploaded before."_s.arg(
            cards.size() == 1 ? u"whether this one was"_s : u"which of these were"_s);
    const EarlierListings::Repeated repeated =
        deck_.earlier_listings().find_repeated(cards, EarlierListings::Template::Same);
    if (repeated.cards.isEmpty()) return {};
    return u"%1 %2 uploaded before, and will be uploaded again as %3."_s.arg(
        numbers_of(repeated.cards), repeated.verb(), repeated.cards.size() == 1 ? u"a new design"_s : u"new designs"_s);
}

/// One line for all drafts that have the same: a template may have lost a product that a hundred of them have.
QString CardInspection::offers_beside_templates(const QList<Card*>& cards) const {
    OrderedMap<QList<Card*>> drafts;
    for (Card* const card : cards) {
        const QString offers = offer_text(unasked_offers(*card));
        if (!offers.isEmpty()) drafts.set(offers, drafts.value(offers) + QList{card});
    }
    if (drafts.empty()) return {};
    QStringList lines{
        u"Some drafts were saved with what their template no longer has. That goes on sale, too, unless you have taken it out on the marketplace:"_s};
    for (const auto& [offers, owners] : drafts) lines.append(u"%1: %2."_s.arg(numbers_of(owners), offers));
    return lines.join(u'\n');
}

void CardInspection::agree(const QList<Card*>& cards) {
    for (const Card* const card : cards) {
        if (card->design().may_be_submitted) agreed_repeats_.insert(card);
        if (may_unpublish(*card)) agreed_drafts_.insert(card, card->design().edit_url);
        if (is_unasked_correction(*card)) are_corrections_agreed_ = true;
        for (const auto& [product, markets] : unasked_offers(*card))
            agreed_offers_.set(product, agreed_offers_.value(product) + markets);
    }
}

void CardInspection::forget_agreements() {
    agreed_drafts_.clear();
    agreed_repeats_.clear();
    are_corrections_agreed_ = false;
    agreed_offers_ = {};
}
