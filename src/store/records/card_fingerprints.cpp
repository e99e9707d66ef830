#include "store/records/card_fingerprints.h"

namespace {

/// Returns a text's fingerprint; 0 if the texts are unknown.
Fingerprint text_fingerprint(const CardFingerprints& fingerprints, qsizetype index) {
    return fingerprints.texts.value(index);
}

}  // namespace

CardFingerprints::CardFingerprints(const ListingTexts& listing_texts, const QString& chosen_template_id,
                                   const QString& front_path, const QString& back_path)
    : template_id(fast_fingerprint(chosen_template_id)),
      front(fast_fingerprint(front_path)),
      back(fast_fingerprint(back_path)) {
    texts.reserve(TEXT_COUNT);
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) texts.append(fast_fingerprint(listing_texts.text(language, field)));
}

QList<int> CardFingerprints::languages_that_differ(const CardFingerprints& other) const {
    QList<int> languages;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) {
            const qsizetype index = text_index(language, field);
            if (text_fingerprint(*this, index) == text_fingerprint(other, index)) continue;
            languages.append(language);
            break;
        }
    return languages;
}

void CardFingerprints::keep_text(int language, Field field, const CardFingerprints& before) {
    const qsizetype index = text_index(language, field);
    texts.resize(TEXT_COUNT);
    texts[index] = text_fingerprint(before, index);
}

void CardFingerprints::keep_language(int language, const CardFingerprints& before) {
    for (const Field field : FIELDS) keep_text(language, field, before);
}

Json CardFingerprints::to_json() const {
    Json list = Json::array();
    for (const Fingerprint fingerprint : texts) list.push_back(fingerprint);
    return {{"texts", list}, {"template", template_id}, {"front", front}, {"back", back}};
}

CardFingerprints CardFingerprints::from_json(const Json& json) {
    CardFingerprints fingerprints;
    const auto read = [](const Json& fingerprint) {
        return fingerprint.is_number_unsigned() ? fingerprint.get<Fingerprint>() : 0;
    };
    const Json texts = json.is_object() ? json.value("texts", Json()) : Json();
    if (!texts.is_array() || texts.size() != TEXT_COUNT) return fingerprints;
    for (const Json& fingerprint : texts) fingerprints.texts.append(read(fingerprint));
    fingerprints.template_id = read(json.value("template", Json()));
    fingerprints.front = read(json.value("front", Json()));
    fingerprints.back = read(json.value("back", Json()));
    return fingerprints;
}
