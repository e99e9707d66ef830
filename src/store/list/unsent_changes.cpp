#include "store/list/unsent_changes.h"

#include "store/list/card.h"
#include "store/records/store_settings.h"

bool UnsentChanges::can_compare() const {
    const CardStatus::Kind kind = card_.status().kind();
    return card_.design().was_submitted() && kind != CardStatus::Queued && kind != CardStatus::Running &&
           kind != CardStatus::Cancelling;
}

bool UnsentChanges::is_listing_changed() const { return is_listing_changed_except({}); }

bool UnsentChanges::is_listing_changed_except(const QList<int>& languages) const {
    if (!can_compare()) return false;
    const CardFingerprints now = card_.record().fingerprints();
    CardFingerprints sent = card_.design().latest().card_when_sent;
    // Edits replace the front picture online only if the template requires that. Otherwise, another front picture
    // doesn't count as a change.
    if (!must_reupload_front()) sent.front = now.front;
    for (const int language : languages) sent.keep_language(language, now);
    return sent != now;
}

bool UnsentChanges::is_template_changed() const {
    const SentListing& sent = card_.design().latest();
    const QString template_id = card_.template_choice();
    return can_compare() && sent.template_id != 0 &&
           card_.templates()->fingerprints(template_id).differs_from(sent.template_fingerprints) &&
           sent.template_id == fingerprint_of_name(template_id);
}

bool UnsentChanges::has_unfinished_edit() const {
    return is_listing_changed() || (is_template_changed() && card_.status() != CardStatus::Success);
}

bool UnsentChanges::are_texts_skipped() const {
    const KnownDesign& design = card_.design();
    return card_.is_edit_mode() && !design.is_autosaved && SKIP_UPLOAD_LISTING.read(card_.settings()) &&
           !card_.record().fingerprints().languages_that_differ(design.latest().card_when_sent).isEmpty();
}

QList<int> UnsentChanges::languages_without_country() const {
    const TemplateList::Entry* const entry = card_.templates()->entry(card_.template_choice());
    if (!entry) return {};
    const SentListing& sent = card_.design().latest();
    QList<int> languages = card_.record().fingerprints().languages_that_differ(sent.card_when_sent);
    languages.removeIf([&](int language) {
        return !sent.has_language(language) || entry->languages.contains(language_code(language));
    });
    return languages;
}

/// If edits replace the front picture only on some products, a path that was already submitted shows that the others
/// keep the old picture.
bool UnsentChanges::keeps_old_front() const {
    const TemplateList::Entry* const entry = card_.templates()->entry(card_.template_choice());
    const bool has_new_path = card_.record().fingerprints().front != card_.design().latest().card_when_sent.front;
    const bool will_be_replaced = entry && entry->reuploads_front && (has_new_path || !entry->keeps_front);
    return has_other_front() && !will_be_replaced;
}

QString UnsentChanges::extra_offers_text() const {
    return can_compare() ? card_.design().latest().extra_offers_text : QString();
}

/// Returns whether the card's front picture is known to differ from the one online. Compares the contents of the files
/// if both are known, since paths can mislead: a file may have been overwritten or moved.
bool UnsentChanges::has_other_front() const {
    const SentListing& sent = card_.design().latest();
    if (!card_.is_edit_mode() || sent.front_path == 0) return false;
    if (card_.front_fingerprint() != 0 && sent.front_file != 0) return card_.front_fingerprint() != sent.front_file;
    return fingerprint_of_name(card_.artwork(ArtworkSide::Front)) != sent.front_path;
}

bool UnsentChanges::must_reupload_front() const {
    const TemplateList::Entry* const entry = card_.templates()->entry(card_.template_choice());
    return entry && entry->reuploads_front;
}
