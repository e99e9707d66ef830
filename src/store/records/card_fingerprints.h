#pragma once

#include "foundation/json.h"
#include "store/records/fingerprint.h"
#include "store/records/listing_texts.h"

#include <QList>
#include <QString>

/// Fingerprints of a card's content, which show what has changed since an upload. Content that the user has changed
/// back counts as unchanged.
struct CardFingerprints {
    QList<Fingerprint> texts{};  ///< indexed by text_index(); empty if the content is unknown
    Fingerprint template_id = 0;
    Fingerprint front = 0;  ///< fingerprint of the front picture's path, not of its content
    Fingerprint back = 0;

    CardFingerprints() = default;
    CardFingerprints(const ListingTexts& texts, const QString& template_id, const QString& front, const QString& back);

    bool are_known() const { return !texts.isEmpty(); }
    QList<int> languages_that_differ(const CardFingerprints& other) const;

    /// Replaces a text's fingerprint with the one from `before`, for example because the text was not uploaded and must
    /// still count as changed.
    void keep_text(int language, Field field, const CardFingerprints& before);
    void keep_language(int language, const CardFingerprints& before);

    Json to_json() const;
    static CardFingerprints from_json(const Json& json);  ///< returns unknown fingerprints if `json` is invalid

    bool operator==(const CardFingerprints&) const = default;
};

/// Converts fingerprints of texts to an object with language codes and field names as keys, without empty texts. The
/// list is indexed by text_index(), which may change when a field is added. The keys stay valid.
Json text_fingerprints_to_json(const QList<Fingerprint>& texts);
QList<Fingerprint> text_fingerprints_from_json(const Json& json);  ///< returns an empty list if all texts are empty
