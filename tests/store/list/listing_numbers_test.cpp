/*
 * Checks that listing numbers are sorted before they are joined, and that three or more
 * consecutive ones shrink to a range while two stay separate.
 */
#include "store/list/listing_numbers.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ListingNumbers, JoinsConsecutiveNumbers) {
    const std::pair<QList<int>, QString> cases[] = {
        {{}, {}},
        {{7}, u"#7"_s},
        {{1, 2}, u"#1, #2"_s},
        {{4, 5, 6}, u"#4 to #6"_s},
        {{9, 3, 1, 2, 7, 6}, u"#1 to #3, #6, #7, #9"_s},
        {{1, 3, 5, 98, 99, 100, 101}, u"#1, #3, #5, #98 to #101"_s},
    };
    for (const auto& [numbers, expected] : cases) EXPECT_EQ(numbers_of(numbers), expected);
}
