/*
 * Checks that print options read from JSON end up within their limits or at their defaults, and
 * that writing them keeps only what the given product supports. Reading back what was written can
 * therefore give fewer options than before.
 */
#include "store/records/print_options.h"
#include "catalog/product_data.h"

#include <gtest/gtest.h>

TEST(PrintOptions, ReplaceInvalidValues) {
    struct Case {
        const char* json;
        PrintOptions options;
    };
    // Numbers beyond a limit move to it: a scale of 101 becomes 100, a pattern scale of -3 becomes
    // 1 and a gap of -1 becomes 0. The text "85" counts as a number, while "wide" leaves the
    // default.
    const Case cases[] = {
        {"{}", {}},
        {"[1]", {}},
        {R"({"fill": 1, "horizontal": "", "scale": "85", "pattern_clip_edges": null})", {.fill = true, .scale = 85}},
        {R"({"scale": 101, "duplicate_scale": 0, "pattern_scale_percent": "wide"})", {.scale = 100}},
        {R"({"duplicate_scale": 250, "pattern_scale_percent": -3})",
         {.duplicate_scale = 100, .pattern_scale_percent = 1}},
        {R"({"pattern_horizontal_gap": "0.5", "pattern_vertical_gap": -1, "pattern_clip_edges": 0})",
         {.pattern_horizontal_gap = 0.5, .pattern_vertical_gap = 0, .pattern_clip_edges = false}},
    };
    for (const Case& c : cases) EXPECT_EQ(PrintOptions::from_json(json::parse(c.json)), c.options) << c.json;
}

TEST(PrintOptions, WriteOnlyOptionsOfTheProduct) {
    const PrintOptions everything{.fill = true, .print_on_back = true, .duplicate_design = true, .dual_design = true};
    EXPECT_EQ(
        everything.to_json(*ProductData::product(u"VNECK")).dump(),
        R"({"print_on_back":true,"horizontal":false,"vertical":false,"fill":true,"scale":0,"use_back_image":false})");
    // The bag keeps the key for the back print but writes false, although the option is on.
    EXPECT_EQ(everything.to_json(*ProductData::product(u"TOTE_BAG")).dump(),
              R"({"print_on_back":false,"horizontal":false,"vertical":false,"fill":true,"scale":0})");
    const Json drinkware = everything.to_json(*ProductData::product(u"TUMBLER"));
    EXPECT_EQ(drinkware["print_on_back"], false);
    EXPECT_EQ(drinkware["duplicate_design"], false) << "two different designs exclude the same design on both sides";
    EXPECT_EQ(PrintOptions::from_json(drinkware), (PrintOptions{.fill = true, .dual_design = true}));
}
