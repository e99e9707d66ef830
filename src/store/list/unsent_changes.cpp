#include "store/list/unsent_changes.h"

#include "store/list/card.h"
#include "store/records/store_settings.h"

bool UnsentChanges::are_known() const {
    const CardStatus::Kind kind = card_.status().kind();
    return card_.design().was_sent() && kind != CardStatus::Queued && kind != CardStatus::Running &&
           kind != CardStatus::Cancelling;
}

bool UnsentChanges::is_listing_changed() const { return is_listing_changed_except({}); }

bool UnsentChanges::is_listing_changed_except(const QList<int>& languages) const {
    if (!are_known()) return false;
    const CardMarks now = card_.record().marks();
    CardMarks sent = card_.design().latest().typed;
    if (!must_reupload_front()) sent.front = now.front;  // an edit doesn't upload it
    for (const int language : languages) sent.keep_language(language, now);
    return sent != now;
}

bool UnsentChanges::is_template_changed() const {
    const SentListing& sent = card_.design().latest();
    const QString choice = card_.template_choice();
    return are_known() && sent.template_id != 0 && card_.templates()->marks(choice).differs_from(sent.template_marks) &&
           sent.template_id == mark_of_name(choice);
}

bool UnsentChanges::has_unfinished_edit() const {
    return is_listing_changed() || (is_template_changed() && card_.status() != CardStatus::Success);
}

bool UnsentChanges::are_texts_skipped() const {
    const KnownDesign& design = card_.design();
    return card_.is_edit_mode() && !design.is_early && SKIP_UPLOAD_LISTING.read(card_.settings()) &&
           !card_.record().marks().languages_that_differ(design.latest().typed).isEmpty();
}

QList<int> UnsentChanges::languages_without_country() const {
    const TemplateList::Entry* const entry = card_.templates()->entry(card_.template_choice());
    if (!entry) return {};
    const SentListing& sent = card_.design().latest();
    QList<int> languages = card_.record().marks().languages_that_differ(sent.typed);
    languages.removeIf([&](int language) {
        return !sent.has_language(language) || entry->languages.contains(language_code(language));
    });
    return languages;
}

bool UnsentChanges::keeps_old_front() const {
    const bool is_uploaded_next =
        must_reupload_front() && card_.record().marks().front != card_.design().latest().typed.front;
    return has_other_front() && !is_uploaded_next;
}

QString UnsentChanges::extra_products() const { return are_known() ? card_.design().latest().also_offered : QString(); }

/// Compares the files' contents if both are known: the same path may hold a new picture, and a moved file the old one.
bool UnsentChanges::has_other_front() const {
    const SentListing& sent = card_.design().latest();
    if (!card_.is_edit_mode() || sent.front_path == 0) return false;
    if (card_.front_file() != 0 && sent.front_file != 0) return card_.front_file() != sent.front_file;
    return mark_of_name(card_.artwork(ArtworkSide::Front)) != sent.front_path;
}

bool UnsentChanges::must_reupload_front() const {
    const TemplateList::Entry* const entry = card_.templates()->entry(card_.template_choice());
    return entry && entry->gets_front_again;
}
