#include "support/edited_hoodie.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

/// While a page is loading, it may show other values than those that were saved. When the right ones appear, they look
/// like changes of the run, but don't prove that the edit was saved.
TEST(DesignCheck, ConfirmsEditOnlyByValuesThatCannotHaveAppearedLate) {
    constexpr bool CONFIRMED = true;
    const struct {
        const char* name;
        Hoodie edit;
        Hoodie before;
        Hoodie now;
        DesignCheck::Finding finding;
        bool confirms_save = false;
        bool is_critical = false;
    } cases[] = {
        {"a new text", {.bullet = u"Warm"_s}, {}, {.bullet = u"Warm"_s}, DesignCheck::AsSent, CONFIRMED},
        {"a new text, changed by the site",
         {.bullet = u"Warm"_s},
         {},
         {.bullet = u"Warm."_s},
         DesignCheck::Differs,
         CONFIRMED},
        {"a new price", {.price = u"40"_s}, {}, {.price = u"40"_s}, DesignCheck::AsSent, CONFIRMED},
        {"a new image", {.image = u"new.png"_s}, {}, {.image = u"new.png"_s}, DesignCheck::AsSent, CONFIRMED},

        {"the old text, and a late country",
         {.bullet = u"Warm"_s},
         {.markets = {u"US"_s}},
         {},
         DesignCheck::Unchanged,
         false,
         true},
        {"the old text, and a late price",
         {.bullet = u"Warm"_s},
         {.price = u"11.11"_s},
         {},
         DesignCheck::Differs,
         false,
         true},
        {"the old image, and a late price",
         {.image = u"new.png"_s},
         {.price = u"11.11"_s},
         {},
         DesignCheck::Differs,
         false,
         true},
        {"an image with a new URL each time, and a late price",
         {.image = u"new.png"_s},
         {.price = u"11.11"_s},
         {.image = u"3.png"_s},
         DesignCheck::AsSent},
        {"an image that keeps its URL, and a late price",
         {.keeps_image_url = true},
         {.price = u"11.11"_s},
         {},
         DesignCheck::AsSent},
        {"an image without a URL, such as one drawn by a script",
         {.image = u"new.png"_s},
         {},
         {.image = {}},
         DesignCheck::AsSent},
        {"an image with a new URL each time", {.image = u"new.png"_s}, {}, {.image = u"3.png"_s}, DesignCheck::AsSent},
        {"the old scale, which appeared late", {.scale = 50}, {.scale = 100}, {}, DesignCheck::Differs, false, true},
    };
    for (const auto& test : cases) {
        const DesignCheck check =
            compare_with_entered({.edits = true}, entered(test.edit), shown(test.before), shown(test.now));
        EXPECT_EQ(check.finding, test.finding) << test.name;
        EXPECT_EQ(check.confirms_save, test.confirms_save) << test.name;
        EXPECT_EQ(check.is_critical(), test.is_critical) << test.name;
    }
}

/// The page doesn't show whether the artwork is centered.
TEST(DesignCheck, DoesNotConfirmEditThatMayHaveHiddenChanges) {
    EnteredListing edit = entered({});
    edit.products.products.first().artwork.placement.horizontal = true;
    edit.template_fingerprints.products = 1;
    const ShownListing before = shown({.price = u"11.11"_s});
    SentListing earlier;
    EXPECT_FALSE(compare_with_entered({.edits = true}, edit, before, shown({}), earlier).confirms_save);
    earlier.template_fingerprints.products = 1;
    EXPECT_TRUE(compare_with_entered({.edits = true}, edit, before, shown({}), earlier).confirms_save)
        << "the template's print is the same as in the last upload";
}

/// Some marketplaces remove certain characters from each text.
TEST(DesignCheck, IgnoresTextThatMarketplaceHasAdaptedBefore) {
    const Hoodie edit{.bullet = u"Soft ☺"_s, .price = u"40"_s};
    const Hoodie now{.price = u"40"_s};
    SentListing earlier;
    EXPECT_FALSE(compare_with_entered({.edits = true}, entered(edit), shown({}), shown(now), earlier).confirms_save);
    earlier.set_text_fingerprint(0, Field::Bullet1, fingerprint_of_text(edit.bullet));
    EXPECT_TRUE(compare_with_entered({.edits = true}, entered(edit), shown({}), shown(now), earlier).confirms_save);
}
