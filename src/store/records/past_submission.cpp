/*
 * Condenses a card into a small summary that can be compared with those of other listings.
 * from_record() decides whether the card counts as submitted and fingerprints its content.
 * as_earlier_version() builds on as_archived() and adds a suffix to the ID, which belongs_to()
 * accepts but is_same_submission() treats as another ID.
 */
#include "store/records/past_submission.h"

using namespace Qt::StringLiterals;

namespace {
// IDs with this suffix are written to JSON, so summaries stored earlier would no longer match if
// it changed.
const QString EARLIER_VERSION_SUFFIX = u"/sent"_s;  // appended to the listing's ID
}  // namespace

Fingerprint content_fingerprint(const CardRecord& record) {
    QString title;
    // Stops at the first language whose title isn't blank, so a title in a later language counts
    // only if all earlier ones are blank.
    for (int language = 0; language < LANGUAGE_COUNT && title.isEmpty(); ++language)
        title = record.texts.text(language, Field::Title).trimmed();
    // The line break keeps title and path apart. Without it, "ab" with "c" and "a" with "bc" would
    // give the same fingerprint.
    return title.isEmpty() && record.image_path.isEmpty() ? 0 : fast_fingerprint(title + u'\n' + record.image_path);
}

std::optional<PastSubmission> PastSubmission::from_record(const QString& id, const CardRecord& record) {
    const KnownDesign& design = record.design.submitted_design();
    // A successful run makes the submission certain, even if may_be_online_without_url is set.
    // Without such a run, that flag alone still leads to a summary, but an uncertain one.
    const bool is_certain = record.automation_status == CardStatus::Success ||
                            (design.was_submitted() && !design.may_be_online_without_url);
    if (!is_certain && !design.may_be_online_without_url) return std::nullopt;
    const Fingerprint content = content_fingerprint(record);
    if (content == 0) return std::nullopt;
    return PastSubmission{.id = id,
                          .content = content,
                          .template_id = fast_fingerprint(record.template_id),
                          .sent_on = QDate::fromString(design.sent_at.left(10), Qt::ISODate),
                          .is_certain = is_certain};
}

PastSubmission PastSubmission::as_archived() const {
    PastSubmission archived = *this;
    archived.is_archived = true;
    return archived;
}

PastSubmission PastSubmission::as_earlier_version() const {
    PastSubmission earlier_version = as_archived();
    earlier_version.id += EARLIER_VERSION_SUFFIX;
    return earlier_version;
}

bool PastSubmission::belongs_to(const QString& listing_id) const {
    return id == listing_id || id == listing_id + EARLIER_VERSION_SUFFIX;
}

bool PastSubmission::is_same_submission(const PastSubmission& other) const {
    return id == other.id && content == other.content && template_id == other.template_id;
}

Json PastSubmission::to_json() const {
    // The key "look" holds the content fingerprint. An invalid date becomes an empty string, which
    // from_json() reads as an invalid date again.
    return {{"id", json::from_text(id)},
            {"look", content},
            {"template_id", template_id},
            {"sent_on", json::from_text(sent_on.toString(Qt::ISODate))},
            {"is_certain", is_certain}};
}

PastSubmission PastSubmission::from_json(const Json& json) {
    // at() throws if a key is missing, so a summary is read completely or not at all.
    return {.id = json::to_text(json.at("id")),
            .content = json.at("look").get<Fingerprint>(),
            .template_id = json.at("template_id").get<Fingerprint>(),
            .sent_on = QDate::fromString(json::to_text(json.at("sent_on")), Qt::ISODate),
            .is_certain = json.at("is_certain").get<bool>(),
            .is_archived = true};
}
