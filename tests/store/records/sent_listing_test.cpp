/*
 * Checks the fingerprints that stand for uploaded content and the comparisons made with them. They
 * are computed from texts, pictures and templates, stored as JSON and later compared with those of
 * the present content, so the same content must keep giving the same number. Card fingerprints are
 * compared by language, and template fingerprints separately by products, prices and colors, which
 * shows what kind of change happened. Missing or unreadable fingerprints count as unknown.
 */
#include "store/records/sent_listing.h"

#include <QSet>

#include <gtest/gtest.h>

#include <array>

using namespace Qt::StringLiterals;

namespace {

constexpr int GERMAN = 1;

TemplateFingerprints fingerprints_of(const QByteArray& shirt) {
    return TemplateFingerprints(TemplateRecord(json::parse(R"({"products": {"STANDARD_TSHIRT": )" + shirt + "}}")));
}

}  // namespace

TEST(SentListing, RestoresAllValuesFromJsonAndSkipsInvalidOnes) {
    SentListing sent;
    // Small numbers will do here, since the test only compares them for equality after the round
    // trip.
    sent.front_path = 1;
    sent.front_file = fingerprint_of("a picture");
    sent.set_text_fingerprint(GERMAN, Field::Title, fingerprint_of_text(u"Katze"_s));
    sent.template_fingerprints.prices = 3;
    sent.add_offer(u"HOODIE"_s, {u"US"_s, u"DE"_s});
    // A second call for the same product adds to the first. "DE" is in both but is kept once, and
    // the markets stay in the order in which they first appeared.
    sent.add_offer(u"HOODIE"_s, {u"DE"_s, u"FR"_s});
    sent.add_back_print(u"HOODIE"_s);
    EXPECT_EQ(sent.offered_markets(u"HOODIE"_s), QStringList({u"US"_s, u"DE"_s, u"FR"_s}));
    EXPECT_EQ(SentListing::from_json(json::parse(json::dump_line(sent.to_json()))), sent);

    // Negative numbers, fractions and values of the wrong type are all skipped. If a single one
    // were accepted, the result would no longer be empty.
    for (const char* invalid : {"[]", R"({"texts": [1], "offers": {"HOODIE": 5}, "back_prints": "x", "prices": -1})",
                                R"({"texts": {"en": 5, "de": {"Title": "x"}}, "front_path": 1.5})"})
        EXPECT_TRUE(SentListing::from_json(json::parse(invalid)).is_empty()) << invalid;
}

TEST(CardFingerprints, FindChangedLanguages) {
    ListingTexts texts;
    texts.set_text(ENGLISH, Field::Title, u"A  cat"_s);
    texts.set_text(GERMAN, Field::Title, u"Katze"_s);
    const CardFingerprints before(texts, u"shirts"_s, u"/art/cat.png"_s, {});
    EXPECT_EQ(CardFingerprints::from_json(json::parse(json::dump_line(before.to_json()))), before);
    // Two entries cannot cover the fields of all languages, so the fingerprints count as unknown
    // as a whole.
    EXPECT_FALSE(CardFingerprints::from_json(json::parse(R"({"texts": [1, 2]})")).are_known());

    texts.set_text(ENGLISH, Field::Title, u"A cat"_s);
    texts.set_text(GERMAN, Field::Bullet1, u"weich"_s);
    CardFingerprints now(texts, u"shirts"_s, u"/art/cat.png"_s, {});
    EXPECT_EQ(now.languages_that_differ(before), QList<int>({ENGLISH, GERMAN})) << "an additional space is a change";
    // This takes over the old fingerprint of one field. The bullet was the only German change, so
    // German no longer differs, while English does until its texts are taken over as well.
    now.keep_text(GERMAN, Field::Bullet1, before);
    EXPECT_EQ(now.languages_that_differ(before), QList<int>{ENGLISH});
    now.keep_language(ENGLISH, before);
    EXPECT_EQ(now, before);
    EXPECT_NE(CardFingerprints(texts, u"mugs"_s, u"/art/cat.png"_s, {}),
              CardFingerprints(texts, u"shirts"_s, u"/art/cat.png"_s, {}));
}

TEST(TemplateFingerprints, DifferOnlyInWhatBuyersSee) {
    // The price for France has no effect because the shirt is not sold there. The equivalent
    // template leaves it out, lists markets and colors in another order and writes 20 as 20.0.
    const TemplateFingerprints sent =
        fingerprints_of(R"({"enabled": true, "markets": ["US", "DE"], "fit_types": ["Men"],
        "colors": ["Black", "Navy"], "prices": {"US": 20, "DE": 18.99, "FR": 1}, "print_options": {"scale": 90}})");
    const TemplateFingerprints equivalent =
        fingerprints_of(R"({"enabled": true, "markets": ["DE", "US"], "fit_types": ["Men"],
        "colors": ["Navy", "Black"], "prices": {"DE": 18.99, "US": 20.0},
        "print_options": {"scale": 90, "pattern_scale_percent": 50, "use_back_image": true}})");
    EXPECT_EQ(equivalent, sent);
    // If the computation itself changed, both templates above would change together and still be
    // equal. Only fixed numbers reveal that.
    const std::array stored{sent.products, sent.prices, sent.colors};
    EXPECT_EQ(stored, (std::array<Fingerprint, 3>{64384883055175, 26459211482527, 251227091692864}))
        << "listings that an older version has uploaded would count as changed";

    struct Case {
        const char* shirt;
        bool products;
        bool prices;
        bool colors;
    };
    // Each case differs from the sent shirt in one respect. Dropping the German market affects
    // products and prices, as its price no longer counts, and disabling the shirt affects all
    // three parts.
    const Case cases[] = {
        {R"({"enabled": true, "markets": ["US", "DE"], "fit_types": ["Men"], "colors": ["Black", "Navy"],
             "prices": {"US": 2, "DE": 18.99}, "print_options": {"scale": 90}})",
         false, true, false},
        {R"({"enabled": true, "markets": ["US", "DE"], "fit_types": ["Men"], "colors": ["Black"],
             "prices": {"US": 20, "DE": 18.99}, "print_options": {"scale": 90}})",
         false, false, true},
        {R"({"enabled": true, "markets": ["US", "DE"], "fit_types": ["Women"], "colors": ["Black", "Navy"],
             "prices": {"US": 20, "DE": 18.99}, "print_options": {"scale": 90}})",
         true, false, false},
        {R"({"enabled": true, "markets": ["US", "DE"], "fit_types": ["Men"], "colors": ["Black", "Navy"],
             "prices": {"US": 20, "DE": 18.99}, "print_options": {"scale": 90, "print_on_back": true}})",
         true, false, false},
        {R"({"enabled": true, "markets": ["US"], "fit_types": ["Men"], "colors": ["Black", "Navy"],
             "prices": {"US": 20, "DE": 18.99}, "print_options": {"scale": 90}})",
         true, true, false},
        {R"({"enabled": false, "markets": ["US", "DE"]})", true, true, true},
    };
    for (const Case& test : cases) {
        const TemplateFingerprints now = fingerprints_of(test.shirt);
        EXPECT_TRUE(now.differs_from(sent)) << test.shirt;
        EXPECT_EQ(now.products != sent.products, test.products) << test.shirt;
        EXPECT_EQ(now.prices != sent.prices, test.prices) << test.shirt;
        EXPECT_EQ(now.colors != sent.colors, test.colors) << test.shirt;
    }
    EXPECT_FALSE(sent.differs_from({})) << "unknown fingerprints never differ";
}

TEST(FastFingerprint, DependsOnEachCharacterAndItsPosition) {
    const QString text = u"Night cat on the moon, 夜の猫"_s;
    // The third text moves the first eight characters to the end, so it has the same characters in
    // another order.
    QSet<Fingerprint> fingerprints{fast_fingerprint(text), fast_fingerprint(text + u' '),
                                   fast_fingerprint(text.mid(8) + text.first(8))};
    for (qsizetype i = 0; i < text.size(); ++i) {
        QString other = text;
        // Flipping the highest bit leaves the low byte as it is, so a fingerprint that ignored the
        // upper half of a character would fail here.
        other[i] = QChar(other[i].unicode() ^ 0x8000);
        fingerprints.insert(fast_fingerprint(other));
    }
    // A set drops duplicates, so any collision makes it smaller. The 26 characters give 26
    // variants, and with the three texts from the start that makes 29.
    EXPECT_EQ(fingerprints.size(), text.size() + 3);
}
