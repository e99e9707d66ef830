#include "store/records/card_fingerprints.h"

namespace {

Mark text_mark(const CardMarks& marks, qsizetype place) { return marks.texts.value(place); }

}  // namespace

CardMarks::CardMarks(const ListingTexts& listing_texts, const QString& template_name, const QString& front_path,
                     const QString& back_path)
    : template_id(quick_mark(template_name)), front(quick_mark(front_path)), back(quick_mark(back_path)) {
    texts.reserve(TEXT_COUNT);
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) texts.append(quick_mark(listing_texts.text(language, field)));
}

QList<int> CardMarks::languages_that_differ(const CardMarks& other) const {
    QList<int> languages;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS) {
            const qsizetype place = place_of(language, field);
            if (text_mark(*this, place) == text_mark(other, place)) continue;
            languages.append(language);
            break;
        }
    return languages;
}

void CardMarks::keep_text(int language, Field field, const CardMarks& before) {
    const qsizetype place = place_of(language, field);
    texts.resize(TEXT_COUNT);
    texts[place] = text_mark(before, place);
}

void CardMarks::keep_language(int language, const CardMarks& before) {
    for (const Field field : FIELDS) keep_text(language, field, before);
}

Json CardMarks::to_json() const {
    Json list = Json::array();
    for (const Mark mark : texts) list.push_back(mark);
    return {{"texts", list}, {"template", template_id}, {"front", front}, {"back", back}};
}

CardMarks CardMarks::from_json(const Json& json) {
    CardMarks marks;
    const auto read = [](const Json& mark) { return mark.is_number_unsigned() ? mark.get<Mark>() : 0; };
    const Json texts = json.is_object() ? json.value("texts", Json()) : Json();
    if (!texts.is_array() || texts.size() != TEXT_COUNT) return marks;
    for (const Json& mark : texts) marks.texts.append(read(mark));
    marks.template_id = read(json.value("template", Json()));
    marks.front = read(json.value("front", Json()));
    marks.back = read(json.value("back", Json()));
    return marks;
}
