/*
 * Pins down how option values of any JSON type are read as a truth value, a whole number or a real
 * number. The three answers are independent: "wide" is truthy but has no number.
 */
#include "store/records/option_values.h"

#include <gtest/gtest.h>

#include <limits>

using option_values::is_truthy;
using option_values::real_number;
using option_values::whole_number;

TEST(OptionValues, ReadValuesOfOtherTypes) {
    struct Case {
        const char* json;
        bool truthy;
        std::optional<int> whole;
        std::optional<double> real;
    };
    constexpr int MAX_INT = std::numeric_limits<int>::max();
    // Numbers lose their fraction towards zero, so -3.9 becomes -3, and large ones stop at
    // MAX_INT. A text must itself be whole, so "55.5" gives no whole number. "0" is truthy because
    // it is not empty.
    const Case cases[] = {
        {"null", false, {}, {}},         {"true", true, 1, 1},
        {"false", false, 0, 0},          {"0.0", false, 0, 0},
        {"55.9", true, 55, 55.9},        {"-3.9", true, -3, -3.9},
        {"1e300", true, MAX_INT, 1e300}, {R"("")", false, {}, {}},
        {R"("0")", true, 0, 0},          {R"(" 55 ")", true, 55, 55},
        {R"("55.5")", true, {}, 55.5},   {R"("99999999999")", true, MAX_INT, 99999999999},
        {R"("1e2")", true, {}, 100},     {R"("nan")", true, {}, {}},
        {R"("inf")", true, {}, {}},      {R"("wide")", true, {}, {}},
        {"[]", false, {}, {}},           {"[0]", true, {}, {}},
    };
    for (const Case& c : cases) {
        const Json value = json::parse(c.json);
        EXPECT_EQ(is_truthy(value), c.truthy) << c.json;
        EXPECT_EQ(whole_number(value), c.whole) << c.json;
        EXPECT_EQ(real_number(value), c.real) << c.json;
    }
    // JSON cannot express these values, so they are passed in directly.
    EXPECT_FALSE(whole_number(std::numeric_limits<double>::infinity()));
    EXPECT_FALSE(whole_number(std::numeric_limits<double>::quiet_NaN()));
}
