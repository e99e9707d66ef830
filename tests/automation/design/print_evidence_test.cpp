#include "automation/design/print_evidence.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

/// Each side also shows a picture of the product.
TEST(PrintEvidence, IsThatSideShowsMoreThanBefore) {
    const ShownSide blank{.image_count = 1};
    const ShownSide printed{.has_delete_button = true, .image_count = 2, .images = u"old"_s};
    const ShownSide replaced{.has_delete_button = true, .image_count = 2, .images = u"new"_s};
    const ShownSide printed_without_button{.image_count = 2};
    const ShownSide blank_with_button{.has_delete_button = true, .image_count = 1};
    const struct {
        const char* name;
        SideBeforeUpload before;
        ShownSide now;
        bool was_sent;
        PrintEvidence evidence;
    } cases[] = {
        {"arrived", {blank}, printed, true, PrintEvidence::Shown},
        {"arrived in an unrecorded request", {blank}, printed, false, PrintEvidence::Shown},
        {"arrived without a delete button", {blank}, printed_without_button, true, PrintEvidence::Shown},
        {"lost", {blank}, blank, true, PrintEvidence::Missing},
        {"refused by the page", {blank}, blank, false, PrintEvidence::Missing},

        {"arrived beside a permanent delete button", {blank_with_button}, printed, true, PrintEvidence::Shown},
        {"lost beside a permanent delete button", {blank_with_button}, blank_with_button, true, PrintEvidence::Missing},

        {"replaced", {.shown = printed, .has_artwork = true}, replaced, true, PrintEvidence::Shown},
        {"replaced without a visible change",
         {.shown = printed, .has_artwork = true},
         printed,
         true,
         PrintEvidence::Ambiguous},
        {"not replaced", {.shown = printed, .has_artwork = true}, printed, false, PrintEvidence::Missing},
        {"not replaced, but loaded again",
         {.shown = printed, .has_artwork = true},
         replaced,
         false,
         PrintEvidence::Missing},
        {"lost together with the old artwork",
         {.shown = printed, .has_artwork = true},
         blank,
         true,
         PrintEvidence::Missing},

        {"the page shows no delete buttons, but another image",
         {.shown = blank, .hides_delete_buttons = true},
         printed_without_button,
         true,
         PrintEvidence::Shown},
        {"the page shows no delete buttons",
         {.shown = blank, .hides_delete_buttons = true},
         blank,
         true,
         PrintEvidence::Ambiguous},
    };
    for (const auto& [name, before, now, was_sent, evidence] : cases)
        EXPECT_EQ(find_evidence(before, now, was_sent), evidence) << name;
}
