/*
 * Computes a card's fingerprints, compares them language by language and converts them to and from
 * JSON. In memory, the texts form a flat list whose positions come from text_index(); in JSON,
 * they are nested under language code and field name. An empty list means unknown content, while a
 * list of TEXT_COUNT zeros means that the texts are known to be empty. Reading a record therefore
 * resizes the list once its texts have turned out to be usable.
 */
#include "store/records/card_fingerprints.h"

#include <array>

namespace {

/// Returns a text's fingerprint; 0 if the text is empty or unknown.
Fingerprint text_fingerprint(const CardFingerprints& fingerprints, qsizetype index) {
    // value() returns 0 for an index outside the list, so an unknown, empty list can be read like
    // one full of zeros.
    return fingerprints.texts.value(index);
}

/// Converts the list of texts that stores of format 1 contain to an object as text_fingerprints_to_json() returns it.
/// Such a list has an element for each of the languages and fields of that time. Returns null for any other length.
Json from_list_without_keys(const Json& list) {
    // The order of both arrays is the order of the stored list, so they must not follow later
    // changes to FIELDS or the language codes. Element 7, for example, is 1 * 5 + 2 and thus the
    // "Description" of "de".
    constexpr std::array LANGUAGE_CODES{"en", "de", "fr", "it", "es", "ja"};
    constexpr std::array FIELD_NAMES{"Bullet 1", "Bullet 2", "Description", "Brand", "Title"};
    // Only 6 * 5 = 30 elements can be assigned to keys by position. For any other length, the null
    // result makes from_json() return unknown fingerprints.
    if (list.size() != LANGUAGE_CODES.size() * FIELD_NAMES.size()) return {};
    Json texts = Json::object();
    auto fingerprint = list.begin();
    for (const char* const language : LANGUAGE_CODES)
        for (const char* const field : FIELD_NAMES) texts[language][field] = *fingerprint++;
    return texts;
}

}  // namespace

CardFingerprints::CardFingerprints(const ListingTexts& listing_texts, const QString& chosen_template_id,
                                   const QString& front_path, const QString& back_path)
    : template_id(fast_fingerprint(chosen_template_id)),
      front(fast_fingerprint(front_path)),
      back(fast_fingerprint(back_path)) {
    texts.reserve(TEXT_COUNT);
    // Appending must follow the order of text_index(), because all later access to the list goes
    // through that function.
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) texts.append(fast_fingerprint(listing_texts.text(language, field)));
}

// Unknown fingerprints compare like empty texts: against them, each language with a non-empty text
// in the other object is returned. Callers that need the distinction must ask are_known() first.
QList<int> CardFingerprints::languages_that_differ(const CardFingerprints& other) const {
    QList<int> languages;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) {
            const qsizetype index = text_index(language, field);
            if (text_fingerprint(*this, index) == text_fingerprint(other, index)) continue;
            languages.append(language);
            // One differing field is enough; going on could add the same language twice.
            break;
        }
    return languages;
}

void CardFingerprints::keep_text(int language, Field field, const CardFingerprints& before) {
    const qsizetype index = text_index(language, field);
    // The list may still be empty here, and the assignment below needs an existing element. If
    // `before` is unknown, the text gets 0 and differs from any non-empty text.
    texts.resize(TEXT_COUNT);
    texts[index] = text_fingerprint(before, index);
}

void CardFingerprints::keep_language(int language, const CardFingerprints& before) {
    for (const Field field : FIELDS) keep_text(language, field, before);
}

Json CardFingerprints::to_json() const {
    return {{"texts", text_fingerprints_to_json(texts)}, {"template", template_id}, {"front", front}, {"back", back}};
}

CardFingerprints CardFingerprints::from_json(const Json& json) {
    CardFingerprints fingerprints;
    Json texts = json.is_object() ? json.value("texts", Json()) : Json();
    if (texts.is_array()) texts = from_list_without_keys(texts);
    // Without usable texts, the template and the pictures are not read either, so the result is
    // unknown as a whole.
    if (!texts.is_object()) return fingerprints;
    fingerprints.texts = text_fingerprints_from_json(texts);
    fingerprints.texts.resize(TEXT_COUNT);  // an empty list would mean that the content is unknown
    fingerprints.template_id = read_fingerprint(json, "template");
    fingerprints.front = read_fingerprint(json, "front");
    fingerprints.back = read_fingerprint(json, "back");
    return fingerprints;
}

Json text_fingerprints_to_json(const QList<Fingerprint>& texts) {
    Json json = Json::object();
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS)
            if (const Fingerprint fingerprint = texts.value(text_index(language, field)); fingerprint != 0)
                json[language_code(language).toStdString()][details_of(field).name] = fingerprint;
    return json;
}

QList<Fingerprint> text_fingerprints_from_json(const Json& json) {
    QList<Fingerprint> texts;
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const Json fields = json.is_object() ? json.value(language_code(language).toStdString(), Json()) : Json();
        for (const Field field : FIELDS) {
            const Fingerprint fingerprint = read_fingerprint(fields, details_of(field).name);
            if (fingerprint == 0) continue;
            // Resizing only at the first fingerprint other than 0 leaves the list empty if there
            // is none. Later calls change nothing.
            texts.resize(TEXT_COUNT);
            texts[text_index(language, field)] = fingerprint;
        }
    }
    return texts;
}
