#include "foundation/normalize.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

struct Case {
    QVariant value;
    QString expected;  ///< canonical edit URL or template name; null if `value` contains none
};

QString design(const char* id) { return u"https://divav.amazon.com/designs/%1/edit"_s.arg(QLatin1String(id)); }

}  // namespace

TEST(Normalize, NormalizesEditUrls) {
    const Case cases[] = {
        {"ABC123", design("ABC123")},
        {" designs/ABC123 ", design("ABC123")},
        {"Designs/ABC123/Edit", design("ABC123")},
        {"/designs/ABC123/edit", design("ABC123")},
        {"some/path/ABC123?ref=1", design("ABC123")},
        {"https://divav.amazon.com/designs/ABC123", design("ABC123")},
        {"http://divav.amazon.com/designs/ABC123/edit//?ref=x#top", design("ABC123")},
        {"https://divav.amazon.com/ABC123;v=1", design("ABC123")},
        {"https://elsewhere.example/x/Y", "https://elsewhere.example/x/Y/edit"},
        {"edit", design("edit")},
        {42.0, design("42")},
        {1234567890123LL, design("1234567890123")},
        // Values without a design ID have no canonical form.
        {"https://divav.amazon.com", {}},
        {"https://divav.amazon.com/designs/", {}},
        {"https://divav.amazon.com/edit", {}},
        {"https://divav.amazon.com/designs/edit/", {}},
        {"..", {}},
        {"designs/./edit", {}},
        {"?x=1", {}},
        {"designs/", {}},
        {"///", {}},
        {" NaN ", {}},
        {"None", {}},
        {std::nan(""), {}},
        {QVariant(), {}},
    };
    for (const Case& test : cases) {
        const QString result = normalize_edit_url(test.value);
        EXPECT_EQ(result, test.expected) << test.value.toString().toStdString();
        EXPECT_EQ(normalize_edit_url(result), result) << "normalizing must not change a canonical URL";
    }
}

TEST(Normalize, NormalizesTemplateNames) {
    const Case cases[] = {
        {"Summer Tees (2)", "Summer Tees"},
        {"Summer Tees(12)  ", "Summer Tees"},
        {"A (1) (2)", "A (1)"},
        {"Tees ( 2 )", "Tees ( 2 )"},
        {"Tees (x)", "Tees (x)"},
        {"(3)", {}},
        {7, "7"},
        {"none", {}},
        {QString::fromUtf8("Tees (\u0664)"), "Tees"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(normalize_template_name(test.value), test.expected) << test.value.toString().toStdString();
}
