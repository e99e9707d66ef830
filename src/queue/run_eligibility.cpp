#include "queue/run_eligibility.h"

#include "automation/design/country_names.h"
#include "automation/run/automation_settings.h"
#include "foundation/background_task.h"
#include "foundation/task_pools.h"
#include "queue/run_checks.h"
#include "store/list/listing_numbers.h"
#include "store/list/unsent_changes.h"
#include "store/records/run_notices.h"

#include <QDir>
#include <QFileInfo>
#include <QMap>

#include <array>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int FOLDER_REPORT_DELAY_MS = 5000;
constexpr auto RUN_ALL_STORE_TIMEOUT = 5s;  // how long to wait for a store that another program has locked
constexpr auto SINGLE_STORE_TIMEOUT = 500ms;

const QString PARAGRAPH_BREAK = u"\n\n"_s;

QString edited_drafts_text(qsizetype drafts) {
    return u"If you have since published %1 on the marketplace, this run will turn it back into a draft."_s.arg(
        drafts == 1 ? u"this draft"_s : u"one of these drafts"_s);
}

/// Returns a line for a message about cards that Run All skips; empty if `kind` needs none.
QString describe(RunBlocker::Kind kind, const QList<Card*>& cards) {
    switch (kind) {
        case RunBlocker::NoArtwork:
            return u"No image, or the image file is missing: %1."_s.arg(numbers_of(cards));
        case RunBlocker::Unconfirmed:
            return u"Run All skips listings that may already have been submitted: %1. Check the marketplace before running them again."_s
                .arg(numbers_of(cards));
        case RunBlocker::UnusableArtwork:
            return u"Skipped because of artwork problems: %1. Hover over a listing's status to see the reason."_s.arg(
                numbers_of(cards));
        default:
            return {};
    }
}

/// Returns the folders of the listing's artwork files, one per line.
QString folders_of(const CardRecord& record) {
    QStringList folders;
    for (const QString& path : {record.image_path, record.second_image_path})
        if (!path.isEmpty()) folders.append(QDir::toNativeSeparators(QFileInfo(path).path()));
    folders.removeDuplicates();
    return folders.join(u'\n');
}

}  // namespace

RunEligibility::RunEligibility(const QSettings& settings, CardDeck& deck, const TemplateStore& templates)
    : settings_(settings), deck_(deck), templates_(templates) {
    connect(&deck, &CardDeck::cards_removed, this, [this](const QList<Card*>& cards) {
        for (const Card* const card : cards) {
            artwork_results_.remove(card);
            approved_drafts_.remove(card);
            approved_resubmissions_.remove(card);
        }
    });
}

const TemplateFacts& RunEligibility::template_facts(const Card& card) const {
    if (cached_templates_ != templates_.templates()) {
        cached_templates_ = templates_.templates();
        facts_.clear();
    }
    const QString id = card.template_choice();
    auto facts = facts_.constFind(id);
    if (facts == facts_.constEnd()) facts = facts_.insert(id, TemplateFacts(cached_templates_->value(id)));
    return *facts;
}

// --- Why a card can't run --------------------------------------------------------------------------------------------

/// Returns the most important reason why a card can't run. For Run All, a previous upload or unusable artwork comes
/// first, because Run All skips such cards anyway. For a single card, a missing template or missing texts come first.
RunBlocker RunEligibility::blocker_of(const Card& card, Trigger trigger) const {
    if (trigger == Trigger::Turn) return blocker_at_turn(card);
    if (card.run_phase() != Card::RunPhase::Idle) return {RunBlocker::InQueue};
    const bool is_single = trigger == Trigger::Single;
    const bool is_done = !is_single && card.is_skipped_by_run_all();
    const bool is_unconfirmed = card.design().may_be_online_without_url || card.is_submission_unconfirmed();
    RunBlocker submission;
    if (is_done)
        submission.kind = RunBlocker::Uploaded;
    else if (is_unconfirmed)
        submission.kind = RunBlocker::Unconfirmed;
    const RunBlocker artwork = artwork_results_.value(&card);
    const RunBlocker missing_data = find_missing_data(card);
    for (const RunBlocker& each :
         is_single ? std::array{missing_data, artwork, submission} : std::array{submission, artwork, missing_data})
        if (each.kind != RunBlocker::None) return each;
    return {};
}

/// Checks a queued card when its turn comes. The card must wait while a service writes its texts or the user is typing:
/// otherwise, the run would use old texts or incomplete input.
RunBlocker RunEligibility::blocker_at_turn(const Card& card) const {
    if (card.awaits_texts() || card.is_user_typing()) return {RunBlocker::AwaitsTexts};
    const bool may_be_resubmission =
        card.design().may_be_online_without_url && !approved_resubmissions_.contains(&card);
    if (may_be_resubmission || card.has_lost_design()) return {RunBlocker::Unconfirmed};
    if (may_unpublish(card) && approved_drafts_.value(&card) != card.design().edit_url)
        return {RunBlocker::UnapprovedDraft};
    if (const auto offers = unapproved_offers(card); !offers.empty())
        return {RunBlocker::UnapprovedOffers, offer_text(offers)};
    if (const QString reason = find_undelivered_texts(card); !reason.isEmpty())
        return {RunBlocker::OutdatedTexts, reason};
    return find_missing_data(card);
}

/// Returns why a service has failed to deliver new texts for the card (see Card::undelivered_texts()); empty if there
/// is no such failure. Checks only the languages in which the listing needs texts. If it has no template, for example
/// with "Custom settings", or one that offers no products, checks all languages.
QString RunEligibility::find_undelivered_texts(const Card& card) const {
    QStringList languages;
    for (const TemplateFacts::Need& need : required_languages(card)) languages.append(need.language);
    for (const auto& [language, reason] : card.undelivered_texts().asKeyValueRange())
        if (template_facts(card).offers.empty() || languages.contains(language_code(language))) return reason;
    return {};
}

bool RunEligibility::has_template(const Card& card) const {
    const QString choice = card.template_choice();
    // The card may still refer to a template that has been deleted.
    const bool exists = choice == CUSTOM_SETTINGS_ID || templates_.templates()->contains(choice);
    return !choice.isEmpty() && exists;
}

RunBlocker RunEligibility::find_missing_data(const Card& card) const {
    if (!has_template(card)) return {RunBlocker::NoTemplate};
    const QStringList missing = run_checks::missing_texts(card.record().texts, required_languages(card));
    return missing.isEmpty() ? RunBlocker() : RunBlocker{RunBlocker::TextsMissing, missing.join(u'\n')};
}

QList<TemplateFacts::Need> RunEligibility::required_languages(const Card& card) const {
    return template_facts(card).required_languages(USE_MARKETPLACE_TRANSLATION.read(settings_));
}

QStringList RunEligibility::incomplete_languages(const Card& card) const {
    return run_checks::incomplete_languages(card.record().texts, required_languages(card));
}

int RunEligibility::language_to_complete(const Card& card) const {
    const QStringList languages = incomplete_languages(card);
    return languages.isEmpty() ? ENGLISH : language_index(languages.first());
}

QStringList RunEligibility::missing_parts(const Card& card) const {
    QStringList parts;
    if (!card.is_edit_mode() && card.artwork(ArtworkSide::Front).isEmpty()) parts.append(u"No image"_s);
    if (!has_template(card)) {
        if (card.record().template_name.isEmpty()) parts.append(u"No template"_s);
        return parts;  // without a template, the required languages are unknown
    }
    const QStringList incomplete = incomplete_languages(card);
    QStringList names;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        if (incomplete.contains(language_code(language))) names.append(language_name(language));
    if (!names.isEmpty()) parts.append(u"Brand or Title missing in "_s + names.join(u", "_s));
    return parts;
}

QStringList RunEligibility::artwork_warnings(const Card& card) const {
    const RunBlocker artwork = artwork_results_.value(&card);
    return artwork.kind == RunBlocker::None && !artwork.details.isEmpty() ? artwork.details.split(u'\n')
                                                                          : QStringList();
}

// --- Checks before a run ---------------------------------------------------------------------------------------------

void RunEligibility::start_check(const Card* single, const QList<Card*>& cards, const OnChecked& on_checked) {
    if (pending_checks_.contains(single)) return;
    PendingCheck check{single, ++last_check_, {cards.begin(), cards.end()}, {}, on_checked};
    for (const Card* const card : cards) check.records.append(card->record());
    pending_checks_.insert(single, check.number);
    emit busy_changed(true);
    const auto progress = std::make_shared<int>(0);
    const QPointer<QTimer> folder_timer = create_folder_timer(check, progress);
    run_in_background(
        pools::pictures(), this,
        [records = check.records](const TaskControl& control) {
            QList<RunBlocker> findings;
            for (const CardRecord& record : records) {
                control.report(static_cast<int>(findings.size()), static_cast<int>(records.size()));
                findings.append(run_checks::check_artworks(record));
            }
            return findings;
        },
        [this, check, folder_timer](const QList<RunBlocker>& findings) {
            folder_timer->deleteLater();
            deck_.resubmission_finder().update_known_submissions(
                check.single ? SINGLE_STORE_TIMEOUT : RUN_ALL_STORE_TIMEOUT,
                [this, alive = QPointer(this), check, findings] {
                    if (alive) finish(check, findings);
                });
        },
        [progress, folder_timer](int done, int) {
            *progress = done;
            if (folder_timer) folder_timer->start();
        });
}

/// Creates a timer that reports an artwork folder if it doesn't respond. The caller restarts the timer for each
/// listing.
QTimer* RunEligibility::create_folder_timer(const PendingCheck& check, const std::shared_ptr<const int>& progress) {
    auto* const folder_timer = new QTimer(this);
    folder_timer->setSingleShot(true);
    folder_timer->setInterval(FOLDER_REPORT_DELAY_MS);
    folder_timer->callOnTimeout(this, [this, check, progress] {
        if (!is_current(check)) return;
        emit busy_changed(false);  // hides the busy cursor, since a message now explains the wait
        emit folders_unresponsive(folders_of(check.records[*progress]));
    });
    return folder_timer;
}

void RunEligibility::finish(const PendingCheck& check, const QList<RunBlocker>& findings) {
    if (!is_current(check)) return;  // cancelled in the meantime
    pending_checks_.remove(check.single);
    emit busy_changed(is_checking());
    QList<Card*> present;
    for (qsizetype i = 0; i < findings.size(); ++i) {
        Card* const card = check.cards[i];
        if (!card || !deck_.has_card(card->id)) continue;
        artwork_results_.insert(card, findings[i]);
        if (!card->design().submitted_design().was_submitted_after(check.records[i].design.submitted_design()))
            present.append(card);
    }
    run_and_log_exceptions([&] { check.on_checked(present); });
}

void RunEligibility::cancel() {
    pending_checks_.clear();
    emit busy_changed(false);
}

// --- Texts for messages ----------------------------------------------------------------------------------------------

/// Returns why Run All found no card to run.
QString RunEligibility::nothing_to_run_text() const {
    if (deck_.cards().isEmpty()) return u"The list is empty. Add a listing with \"New Listing\"."_s;
    return list_cards(deck_.cards(), {RunBlocker::Unconfirmed, RunBlocker::UnusableArtwork},
                      {RunBlocker::NoArtwork, RunBlocker::Uploaded});
}

QString RunEligibility::cards_to_check_text(const QList<Card*>& cards) const {
    return list_cards(cards, {RunBlocker::Unconfirmed, RunBlocker::UnusableArtwork});
}

QString RunEligibility::list_cards(const QList<Card*>& cards, const QList<RunBlocker::Kind>& first,
                                   const QList<RunBlocker::Kind>& rest) const {
    QMap<RunBlocker::Kind, QList<Card*>> by_kind;
    for (Card* const card : cards) by_kind[blocker_of(*card).kind].append(card);
    QStringList lines;
    const auto add = [&](const QList<RunBlocker::Kind>& kinds) {
        for (const RunBlocker::Kind kind : kinds)
            if (by_kind.contains(kind))
                lines.append(kind == RunBlocker::Uploaded ? describe_uploaded(by_kind[kind])
                                                          : describe(kind, by_kind[kind]));
    };
    add(first);
    QList<Card*> changed = cards;
    changed.removeIf([](const Card* card) { return !UnsentChanges(*card).has_unfinished_edit(); });
    if (!changed.isEmpty()) lines.append(u"Changed but not uploaded: %1."_s.arg(numbers_of(changed)));
    if (std::ranges::any_of(changed, [](const Card* card) {
            return card->is_edit_mode() && !UnsentChanges(*card).are_texts_skipped();
        }))
        lines.last() += u" \"Run Edit Listing\" uploads the changes."_s;
    add(rest);
    return lines.join(u'\n');
}

/// Lists drafts separately if the "publish" setting is on: otherwise, users might think that the drafts were published.
QString RunEligibility::describe_uploaded(const QList<Card*>& cards) const {
    QList<Card*> drafts;
    QList<Card*> others;
    for (Card* const card : cards)
        (publishes() && card->is_edit_mode() && card->design().is_draft() ? drafts : others).append(card);
    QStringList lines;
    if (!drafts.isEmpty())
        lines.append(u"Already uploaded as drafts: %1. \"Run Edit Listing\" publishes them."_s.arg(numbers_of(drafts)));
    if (!others.isEmpty()) lines.append(u"Already uploaded: %1."_s.arg(numbers_of(others)));
    return lines.join(u'\n');
}

// --- Questions before a run ------------------------------------------------------------------------------------------

bool RunEligibility::publishes() const { return publishes_designs(settings_); }

bool RunEligibility::may_unpublish(const Card& card) const { return !publishes() && card.design().may_be_published(); }

/// Returns whether the user must still approve that the run saves this draft as a draft again: the user may have since
/// published it on the marketplace. Drafts that the marketplace has saved by itself need no approval.
bool RunEligibility::is_unapproved_edit(const Card& card) const {
    const KnownDesign& design = card.design();
    return !are_draft_edits_approved_ && !publishes() && design.has_edit_url() && design.is_draft() &&
           !design.is_autosaved;
}

/// Returns products and countries that are in the draft, but not in its template, and that the user hasn't approved.
/// Edits don't remove them, so publishing the draft would put them on sale. Returns none if the run won't publish.
OrderedMap<QStringList> RunEligibility::unapproved_offers(const Card& card) const {
    const KnownDesign& design = card.design();
    const bool has_template = templates_.templates()->contains(card.template_choice());
    if (!publishes() || !design.may_be_draft() || !has_template) return {};
    OrderedMap<QStringList> offers;
    QStringList products = design.sent.offers.keys();
    products.sort();  // lets extra_offers_text() group drafts with the same offers
    for (const QString& product : products) {
        const QStringList expected = template_facts(card).offers.value(product) + approved_offers_.value(product);
        QStringList markets = design.sent.offered_markets(product);
        markets.removeIf([&expected](const QString& market) { return expected.contains(market); });
        markets.sort();
        if (!markets.isEmpty()) offers.set(product, markets);
    }
    return offers;
}

QueueQuestion RunEligibility::question_about(Card& card) const {
    QueueQuestion question;
    const auto add = [&question](const QString& title, const QString& text, const QString& confirm_text) {
        if (question.text.isEmpty())
            question = {title, text, confirm_text};
        else
            question.text += PARAGRAPH_BREAK + text;
    };
    if (blocker_of(card, Trigger::Single).kind == RunBlocker::Unconfirmed) {
        add(u"Run Again?"_s, MAYBE_SUBMITTED, u"Run Again"_s);
        if (!card.is_edit_mode()) question.text += u" "_s + ENTER_DESIGN_ID;
    }
    if (const QString text = resubmission_text({&card}); !text.isEmpty())
        add(u"Run This Listing?"_s, text, u"Run This Listing"_s);
    if (may_unpublish(card))
        add(u"Save as a Draft?"_s, u"The design may already be published. This run will turn it back into a draft."_s,
            u"Save as a Draft"_s);
    if (is_unapproved_edit(card)) add(u"Save as a Draft?"_s, edited_drafts_text(1), u"Save as a Draft"_s);
    if (const auto offers = unapproved_offers(card); !offers.empty())
        add(u"Publish?"_s,
            u"The draft contains products or countries that its template no longer has: %1. They will go on sale, too, unless you have removed them on the marketplace."_s
                .arg(offer_text(offers)),
            u"Publish"_s);
    return question;
}

QString RunEligibility::confirmation_text(const QList<Card*>& ready,
                                          const std::function<bool(const Card&)>& is_hidden) const {
    const auto select = [&ready](const std::function<bool(const Card&)>& matches) {
        QList<Card*> cards = ready;
        cards.removeIf([&matches](const Card* card) { return !matches(*card); });
        return cards;
    };
    const qsizetype hidden = select(is_hidden).size();
    const QList<Card*> with_old_texts =
        select([this](const Card& card) { return !find_undelivered_texts(card).isEmpty(); });
    const QList<Card*> published = select([this](const Card& card) { return may_unpublish(card); });
    const QList<Card*> edited_drafts = select([this](const Card& card) { return is_unapproved_edit(card); });
    QStringList facts{resubmission_text(ready)};
    if (!with_old_texts.isEmpty())
        facts.append(u"New texts for %1 could not be created. The current ones will be uploaded."_s.arg(
            numbers_of(with_old_texts)));
    if (hidden > 0 && ready.size() == 1)
        facts.append(u"One listing will be uploaded. It is hidden by your filter or search."_s);
    else if (hidden > 0)
        facts.append(u"%1 listings will be uploaded, %2 hidden by your filter or search."_s.arg(ready.size())
                         .arg(hidden == 1 ? u"one of which is"_s : u"%1 of which are"_s.arg(hidden)));
    if (!published.isEmpty())
        facts.append(u"%1 may already be published. This run will turn %2."_s.arg(
            numbers_of(published), published.size() == 1 ? u"it back into a draft"_s : u"them back into drafts"_s));
    if (!edited_drafts.isEmpty())
        facts.append(numbers_of(edited_drafts) + u": "_s + edited_drafts_text(edited_drafts.size()));
    facts.append(extra_offers_text(ready));
    facts.removeAll(QString());
    return facts.join(PARAGRAPH_BREAK);
}

/// Returns a warning about listings that were uploaded before, because a run would create the same designs again. If
/// the store can't be read, the warning says so instead.
QString RunEligibility::resubmission_text(const QList<Card*>& cards) const {
    const bool are_any_new =
        !std::ranges::all_of(cards, [](const Card* card) { return card->design().may_be_online(); });
    if (are_any_new && !deck_.resubmission_finder().is_ready())
        return u"The stored listings can't be read right now, so Vantrelle can't tell %1 uploaded before."_s.arg(
            cards.size() == 1 ? u"whether this one was"_s : u"which of these were"_s);
    const ResubmissionFinder::Resubmissions resubmissions =
        deck_.resubmission_finder().find_resubmissions(cards, ResubmissionFinder::TemplateMatch::Same);
    if (resubmissions.cards.isEmpty()) return {};
    return u"%1 %2 uploaded before and will be uploaded again as %3."_s.arg(
        numbers_of(resubmissions.cards), resubmissions.verb(),
        resubmissions.cards.size() == 1 ? u"a new design"_s : u"new designs"_s);
}

/// Returns a warning about drafts with products or countries that their template no longer has. Drafts with the same
/// extra products and countries share a line, because removing a product from a template may affect a hundred drafts.
QString RunEligibility::extra_offers_text(const QList<Card*>& cards) const {
    OrderedMap<QList<Card*>> drafts;
    for (Card* const card : cards) {
        const QString offers = offer_text(unapproved_offers(*card));
        if (!offers.isEmpty()) drafts.set(offers, drafts.value(offers) + QList{card});
    }
    if (drafts.empty()) return {};
    QStringList lines{
        u"Some drafts contain products or countries that their template no longer has. They will go on sale, too, unless you have removed them on the marketplace:"_s};
    for (const auto& [offers, owners] : drafts) lines.append(u"%1: %2."_s.arg(numbers_of(owners), offers));
    return lines.join(u'\n');
}

void RunEligibility::record_approval(const QList<Card*>& cards) {
    for (const Card* const card : cards) {
        if (card->design().may_be_online_without_url) approved_resubmissions_.insert(card);
        if (may_unpublish(*card)) approved_drafts_.insert(card, card->design().edit_url);
        if (is_unapproved_edit(*card)) are_draft_edits_approved_ = true;
        for (const auto& [product, markets] : unapproved_offers(*card))
            approved_offers_.set(product, approved_offers_.value(product) + markets);
    }
}

void RunEligibility::clear_approvals() {
    approved_drafts_.clear();
    approved_resubmissions_.clear();
    are_draft_edits_approved_ = false;
    approved_offers_ = {};
}
