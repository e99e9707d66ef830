#include "automation/design/design_check.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QString SHIRT = u"STANDARD_TSHIRT"_s;

EnteredListing shirt_in_two_markets() {
    EnteredProduct product;
    ProductSettings& settings = product.settings;
    settings.product_id = SHIRT;
    settings.markets = {u"US"_s, u"DE"_s};
    settings.fit_types = {u"Men"_s};
    settings.colors = {u"Black"_s, u"Navy"_s};
    settings.background_color = u"#aB00fF"_s;
    settings.prices = {{u"US"_s, u"21.5"_s}, {u"DE"_s, u"18.99"_s}};
    product.artwork.placement.scale = 85;
    EnteredListing listing;
    listing.products.products = {product};
    listing.texts.set(u"de"_s, {{"title", "Katze auf dem Mond"}, {"featureBullet1", "Für Größen"}});
    return listing;
}

/// As forms like to show it.
ShownListing same_shown() {
    return {
        .markets = {{SHIRT, {u"DE"_s, u"US"_s}}},
        .editors = {{SHIRT,
                     {.fit_types = QStringList{u"Men"_s},
                      .colors = QStringList{u"Navy"_s, u"Black"_s},
                      .prices = {{u"US"_s, u"$21.50"_s}, {u"DE"_s, u"18,99 €"_s}},
                      .background_color = u"AB00FF"_s,
                      .has_front = true,
                      .scale = 85}}},
        .texts = {
            {u"de"_s, {{"title", "Katze auf\n dem Mond "}, {"featureBullet1", "Für Größen"}, {"brandName", "Kater"}}}}};
}

DesignLook judge_new(const EnteredListing& entered, const ShownListing& shown) {
    return judge({.publishes = true}, entered, {}, shown);
}

}  // namespace

TEST(DesignLook, SaysInPlainWordsWhatIsOtherwise) {
    const struct {
        QString text;
        bool is_grave;
        void (*change)(ShownListing& listing, ShownEditor& editor);
    } cases[] = {
        {{}, false, [](auto&, auto&) {}},
        {{}, false, [](auto&, auto& editor) { editor.has_front = {}; }},
        {{}, false, [](auto& listing, auto&) { listing.texts = {}; }},
        {u"the price in Germany is 20.99 instead of 18.99"_s, true,
         [](auto&, auto& editor) { editor.prices.set(u"DE"_s, u"20.99"_s); }},
        {u"the price in the United States is missing"_s, true,
         [](auto&, auto& editor) { editor.prices.set(u"US"_s, {}); }},
        {{},
         false,
         [](auto&, auto& editor) {
             editor = {.prices = {{u"DE"_s, u"18.99"_s}}};
         }},
        {u"it is not offered in the United States"_s, true,
         [](auto& listing, auto& editor) {
             listing.markets.set(SHIRT, {u"DE"_s});
             editor.prices.remove(u"US"_s);
         }},
        {u"it is offered in Japan, too"_s, true,
         [](auto& listing, auto&) {
             listing.markets.set(SHIRT, {u"DE"_s, u"US"_s, u"JP"_s});
         }},
        {u"Tumbler is offered in Japan, too"_s, true,
         [](auto& listing, auto&) { listing.markets.set(u"TUMBLER"_s, {u"JP"_s}); }},
        {u"the front has no artwork"_s, true, [](auto&, auto& editor) { editor.has_front = false; }},
        {u"the title (DE) is Hund instead of Katze auf dem Mond"_s, true,
         [](auto& listing, auto&) {
             listing.texts.set(u"de"_s, {{"title", "Hund"}});
         }},
        {u"the bullet 1 (DE) is another one"_s, false,
         [](auto& listing, auto&) {
             listing.texts.set(u"de"_s, {{"featureBullet1", ""}});
         }},
        {u"the colors are Black instead of Black and Navy"_s, false,
         [](auto&, auto& editor) { editor.colors = QStringList{u"Black"_s}; }},
        {u"the background color is #ffffff instead of #aB00fF"_s, false,
         [](auto&, auto& editor) { editor.background_color = u"#ffffff"_s; }},
        {u"the price in Germany is 20.99 instead of 18.99, the fit types are missing and the scale of the artwork is 100% instead of 85%"_s,
         true,
         [](auto&, auto& editor) {
             editor.scale = 100;
             editor.fit_types = QStringList();
             editor.prices.set(u"DE"_s, u"20.99"_s);
         }},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.text.toStdString());
        ShownListing shown = same_shown();
        ShownEditor editor = shown.editors.value(SHIRT);
        test.change(shown, editor);
        shown.editors.set(SHIRT, editor);
        const DesignLook look = judge_new(shirt_in_two_markets(), shown);
        EXPECT_EQ(look.text(), test.text.isEmpty() ? QString() : u"Online, but %1."_s.arg(test.text));
        EXPECT_EQ(look.is_grave(), test.is_grave);
        EXPECT_EQ(look.finding, test.text.isEmpty() ? DesignLook::AsSent : DesignLook::Otherwise);
    }
}

TEST(DesignLook, NamesTheProductWhenThereAreSeveral) {
    EnteredListing entered = shirt_in_two_markets();
    EnteredProduct tumbler;
    tumbler.settings.product_id = u"TUMBLER"_s;
    tumbler.settings.markets = {u"US"_s};
    tumbler.settings.prices = {{u"US"_s, u"30"_s}};
    entered.products.products.append(tumbler);
    ShownListing shown = same_shown();
    shown.markets.set(u"TUMBLER"_s, {u"US"_s});
    shown.editors.set(u"TUMBLER"_s, {.prices = {{u"US"_s, u"25"_s}}, .has_front = false});
    EXPECT_EQ(
        judge({}, entered, {}, shown).text(),
        u"Saved, but the price of Tumbler in the United States is 25 instead of 30 and the front of Tumbler has no artwork."_s);
}

TEST(DesignLook, OfAnEditComparesOnlyWhatTheRunHasSet) {
    const SaveKind edit{.edits = true, .publishes = true};
    EnteredListing entered = shirt_in_two_markets();
    ShownListing shown = same_shown();
    shown.markets.set(SHIRT, {u"US"_s, u"DE"_s, u"JP"_s});
    shown.markets.set(u"TUMBLER"_s, {u"US"_s});
    ShownEditor bare = shown.editors.value(SHIRT);
    bare.has_front = false;
    shown.editors.set(SHIRT, bare);
    EXPECT_EQ(judge(edit, entered, {}, shown).finding, DesignLook::AsSent);
    ShownListing unwanted = shown;
    unwanted.unwanted_markets = {{SHIRT, {u"JP"_s}}};
    EXPECT_EQ(judge(edit, entered, {}, unwanted).text(), u"Online, but it is offered in Japan, too."_s);

    // Its old state shows nothing of what has changed, and nothing else is a reason to believe it.
    ShownListing before = shown;
    before.markets.set(SHIRT, {u"US"_s});
    bare.prices = {{u"US"_s, u"25"_s}, {u"DE"_s, u"19.99"_s}};
    before.editors.set(SHIRT, bare);
    ShownListing old = before;
    bare.prices = {{u"US"_s, u"25"_s}};
    old.editors.set(SHIRT, bare);
    EXPECT_EQ(judge(edit, entered, before, old).finding, DesignLook::OldState);
    EXPECT_EQ(judge(edit, entered, before, shown).finding, DesignLook::AsSent);
    old.markets.set(SHIRT, {u"US"_s, u"DE"_s});
    EXPECT_EQ(judge(edit, entered, before, old).finding, DesignLook::Otherwise) << "a part has arrived";
}

TEST(DesignLook, NamesPricesThatAnEditHasLeftAlone) {
    EnteredListing entered = shirt_in_two_markets();
    entered.products.products.first().settings.prices.remove(u"DE"_s);
    const ShownListing before = same_shown();
    const auto look_at = [&](const ShownListing& old, const QString& german_price) {
        ShownListing shown = same_shown();
        ShownEditor editor = shown.editors.value(SHIRT);
        editor.prices.set(u"DE"_s, german_price);
        shown.editors.set(SHIRT, editor);
        return judge({.edits = true, .publishes = true}, entered, old, shown);
    };
    const DesignLook changed = look_at(before, u"20.99"_s);
    EXPECT_EQ(changed.text(), u"Online, but the price in Germany is 20.99 instead of 18,99 €."_s);
    EXPECT_EQ(changed.finding, DesignLook::AsSent) << "the run has nothing to do with it";
    EXPECT_FALSE(changed.is_grave());
    EXPECT_EQ(look_at(before, u"18.99"_s).text(), QString());
    ShownListing late = before;
    late.markets.set(SHIRT, {u"US"_s});
    EXPECT_EQ(look_at(late, u"20.99"_s).text(), QString()) << "nobody knows what it was when Germany came late";
}

TEST(DesignLook, SpeaksOnlyForWhatItHasSeen) {
    const SaveKind edit{.edits = true, .publishes = true};
    EnteredListing entered = shirt_in_two_markets();
    const ShownListing shown = same_shown();
    EXPECT_TRUE(judge({}, entered, {}, shown).shows_save);
    EXPECT_EQ(judge({}, entered, {}, {}).finding, DesignLook::NotOpened);

    EXPECT_FALSE(judge(edit, entered, shown, shown).shows_save) << "it was so before";
    entered.products.products.first().artwork.is_on_back = true;
    EXPECT_FALSE(judge(edit, entered, shown, shown).shows_save) << "one picture looks like the other";

    ShownListing before = shown;
    before.texts = {{u"de"_s, {{"title", "Hund"}, {"featureBullet1", "Für Größen"}}}};
    EXPECT_TRUE(judge(edit, entered, before, shown).shows_save);
    ShownListing without_texts = shown;
    without_texts.texts = {};
    EXPECT_EQ(judge(edit, entered, before, without_texts).finding, DesignLook::NotOpened);
    before.texts = {{u"de"_s, {{"title", ""}, {"featureBullet1", ""}}}};
    EXPECT_FALSE(judge(edit, entered, before, shown).shows_save) << "the form was not filled yet";
}
