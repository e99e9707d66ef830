/*
 * Covers the JSON form of a card record and the rules for its texts. Records are written and read
 * back, and old key names and an old fingerprint format must still load, because existing stores
 * contain them. Reading a whole record skips what it does not know, whereas ListingTexts::load()
 * rejects a wrong structure and changes nothing. The text rules are checked from several sides, so
 * that the error flag, the counter and the messages agree on the same limits.
 */
#include "store/records/card_record.h"
#include "store/records/text_rules.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// Languages are addressed by their position in the order in which the record writes them,
// beginning with "en" and "de".
constexpr int EN = 0;
constexpr int DE = 1;

}  // namespace

TEST(CardRecord, RestoresAllValuesFromJson) {
    CardRecord record;
    record.image_path = u"/art/cat.png"_s;
    record.template_id = u"template_1"_s;
    record.template_name = u"Tees (2024)"_s;
    record.design.edit_url = u"https://divav.amazon.com/designs/A1/edit"_s;
    // Outer spaces, a line break and Japanese characters must all survive. The line break is the
    // risky part, since dump_line() puts the record on a single line.
    record.texts.set_text(DE, Field::Description, u"  zwei\nZeilen ねこ "_s);

    EXPECT_EQ(CardRecord::from_json(json::parse(json::dump_line(record.to_json()))), record);
    // Missing keys are no error: they leave the defaults in place.
    EXPECT_EQ(CardRecord::from_json(Json::object()), CardRecord());
}

TEST(CardRecord, WritesKeysInFixedOrderAndDistinguishesNullFromEmpty) {
    // Values that were never set are written as null, but the status and the texts as empty
    // strings. The comparison covers the start of the line, up to the English texts.
    const QByteArray line = json::dump_line(CardRecord().to_json());
    EXPECT_TRUE(line.startsWith(R"({"image_path": null, "second_image_path": null, "template_name": null, )"
                                R"("template_id": null, "automation_status": "", "edit_url": null, )"
                                R"("design_id": null, "thumbnail_bg_color": null, "text_data": {"en": )"
                                R"({"Bullet 1": "", "Bullet 2": "", "Description": "", "Brand": "", "Title": "")"))
        << line.toStdString();
}

TEST(CardRecord, ReadsOldKeysAndSkipsUnknownOnes) {
    const CardRecord record = CardRecord::from_json(json::parse(R"({
        "secondary_image_path": "/art/back.png", "design_id": 7, "print_on_back": true,
        "text_data": {"en": {"Title": "Cat", "Subtitle": "x"}, "pt": {"Title": "Gato"}}})"));
    EXPECT_EQ(record.second_image_path, u"/art/back.png"_s);
    // The ID was stored as the number 7. It is dropped and not converted to "7", while the rest of
    // the record still loads.
    EXPECT_TRUE(record.design.design_id.isNull());
    EXPECT_EQ(record.texts.text(EN, Field::Title), u"Cat"_s);
}

/// Stores of format 1 contain the fingerprints of the submitted texts as a list without keys.
TEST(CardRecord, StaysUnchangedSinceUploadInNewFormat) {
    const CardRecord record = CardRecord::from_json(json::parse(R"({
        "image_path": "/art/cat.png", "second_image_path": null, "template_name": "Shirts", "template_id": "shirts",
        "automation_status": "Success", "edit_url": "https://divav.example/designs/ABC/edit", "design_id": "ABC",
        "thumbnail_bg_color": null, "text_data": {
            "en": {"Bullet 1": "", "Bullet 2": "", "Description": "", "Brand": "Cat Club", "Title": "Cat on the moon"},
            "de": {"Bullet 1": "", "Bullet 2": "F\u00fcr Gr\u00f6\u00dfen", "Description": "", "Brand": "", "Title": ""},
            "fr": {"Bullet 1": "", "Bullet 2": "", "Description": "", "Brand": "", "Title": ""},
            "it": {"Bullet 1": "", "Bullet 2": "", "Description": "", "Brand": "", "Title": ""},
            "es": {"Bullet 1": "", "Bullet 2": "", "Description": "", "Brand": "", "Title": ""},
            "ja": {"Bullet 1": "", "Bullet 2": "", "Description": "", "Brand": "", "Title": ""}},
        "sent_action": "Publish", "sent_at": "2026-12-29T06:08:00.556Z", "sent": {
            "front_path": 72248552388704,
            "texts": {"en": {"Brand": 70082294482575, "Title": 256653771135952}, "de": {"Bullet 2": 124564733796093}},
            "template_id": 56765787682671,
            "typed": {"texts": [0, 0, 0, 65805654179181, 156862080742086, 0, 5139136341132, 0, 0, 0,
                                0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0],
                      "template": 243603841192953, "front": 199458433856317, "back": 0},
            "offers": {"HOODIE": "US"}}})"));
    // The fingerprints computed now from the loaded texts must equal the stored ones. Otherwise,
    // each listing uploaded with the old format would appear as changed.
    EXPECT_EQ(record.design.sent.card_when_sent, record.fingerprints());

    const Json stored = record.to_json();
    // The old list has five fields per language, in the order of the text keys. Positions 3 and 4
    // are the English brand and title, and position 6 is 1 * 5 + 1, the second German bullet.
    // Zeros stand for empty texts and are not written in the new format.
    EXPECT_EQ(json::dump_line(stored["sent"]["typed"]["texts"]),
              R"({"en": {"Brand": 65805654179181, "Title": 156862080742086}, "de": {"Bullet 2": 5139136341132}})");
    EXPECT_EQ(CardRecord::from_json(stored), record);
}

TEST(ListingTexts, StayUnchangedIfJsonHasWrongStructure) {
    ListingTexts texts;
    texts.set_text(EN, Field::Title, u"Cat"_s);
    const ListingTexts before = texts;
    // The first input is the hard case: its title is valid and its brand is not. "Dog" must not
    // have been stored by the time the brand is rejected.
    for (const char* wrong : {R"({"en": {"Title": "Dog", "Brand": 5}})", R"({"en": []})", "[]"})
        EXPECT_THROW(texts.load(json::parse(wrong)), std::invalid_argument) << wrong;
    EXPECT_EQ(texts, before);
}

TEST(TextRules, CountCharactersInsteadOfCodeUnits) {
    struct Case {
        Field field;
        QString text;
        bool error;
        QString counter;
    };
    // The counter is the maximum minus the length and may become negative: 60 - 61 gives -1 for
    // the title. Two emojis take four code units but count as two characters, so a brand has 48
    // left and is still too short. An empty text is no error, even in a field with a minimum.
    const Case cases[] = {
        {Field::Brand, u""_s, false, u"50 characters remaining (minimum 3)"_s},
        {Field::Brand, u"ab"_s, true, u"48 characters remaining (minimum 3)"_s},
        {Field::Brand, u"😀😀"_s, true, u"48 characters remaining (minimum 3)"_s},
        {Field::Title, QString(61, u'x'), true, u"-1 characters remaining (minimum 3)"_s},
        {Field::Description, QString(74, u'x'), true, u"1926 characters remaining"_s},
        {Field::Description, QString(75, u'x'), false, u"1925 characters remaining"_s},
        {Field::Bullet1, QString(256, u'x'), false, u"0 characters remaining"_s},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(text_rules::is_error(test.field, test.text), test.error) << test.text.toStdString();
        EXPECT_EQ(text_rules::counter_text(test.field, test.text), test.counter);
        ListingTexts texts;
        texts.set_text(DE, test.field, test.text);
        // The other fields are empty and therefore without error, so a message can come only from
        // the text of this case.
        const QStringList problems = text_rules::too_long_messages(texts) + text_rules::too_short_messages(texts);
        EXPECT_EQ(problems.size(), test.error ? 1 : 0) << "each error has an explanation";
    }
    EXPECT_EQ(text_rules::error_text(Field::Description, u"x"_s), u"Too short: at least 75 characters, or empty.");
    EXPECT_EQ(text_rules::error_text(Field::Brand, QString(51, u'x')), u"Too long: at most 50 characters.");
    EXPECT_EQ(text_rules::error_text(Field::Brand, u"abc"_s), u"");
    // The 70 emojis take 140 code units. Cutting at 60 code units would leave just 30 of them.
    const QString emojis = u"😀"_s.repeated(70);
    EXPECT_EQ(text_rules::truncated(Field::Title, emojis), u"😀"_s.repeated(60));
}

TEST(TextRules, ReplaceLineBreaksInSingleLineFields) {
    for (const QString& line_break : {u"\n"_s, u"\r\n"_s, u"\r"_s}) {
        // The break in the middle becomes one space, even if it consists of two characters, and
        // the one at the end disappears.
        const QString text = u"soft"_s + line_break + u"shirt"_s + line_break;
        EXPECT_EQ(text_rules::cleaned(Field::Bullet1, text), u"soft shirt");
        EXPECT_EQ(text_rules::cleaned(Field::Description, text), text);
    }
}

TEST(TextRules, AcceptLanguageWithBrandAndTitle) {
    using text_rules::LanguageStatus;
    ListingTexts texts;
    EXPECT_EQ(text_rules::language_status(texts, DE), LanguageStatus::Neutral);
    // A bullet alone does not make the language count as filled in. That takes a brand and a
    // title.
    texts.set_text(DE, Field::Bullet1, u"weich"_s);
    EXPECT_EQ(text_rules::language_status(texts, DE), LanguageStatus::Neutral);
    texts.set_text(DE, Field::Brand, u"abc"_s);
    texts.set_text(DE, Field::Title, u"abc"_s);
    EXPECT_EQ(text_rules::language_status(texts, DE), LanguageStatus::Ok);
    // The seven characters are below the minimum of 75, and one such error outweighs a valid brand
    // and title.
    texts.set_text(DE, Field::Description, u"zu kurz"_s);
    EXPECT_EQ(text_rules::language_status(texts, DE), LanguageStatus::Error);
    EXPECT_EQ(text_rules::error_messages(texts),
              QStringList{u"Description (DE) is too short: at least 75 characters, or empty."_s});
    EXPECT_EQ(text_rules::language_status(texts, EN), LanguageStatus::Neutral);
}
