/*
 * Checks the list from which templates are picked: looking one up by id or by a name that fits
 * just one, and the order in which entries appear.
 */
#include "store/templates/template_list.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {
TemplateRecord named(const char* name) { return TemplateRecord(Json{{"name", name}}); }
}  // namespace

TEST(TemplateList, FindsTemplateByIdOrUniqueName) {
    const TemplateList list({{u"t1"_s, named("Tees (2024)")},
                             {u"t2"_s, named("Tees (2025)")},
                             {u"t3"_s, named(" Mugs ")},
                             {u"t4"_s, named("hats")},
                             {u"t5"_s, named("Hats")},
                             {u"t6"_s, named("(2024)")}});
    struct Case {
        QString id;
        QString name;
        QString found;
    };
    // An id that isn't found doesn't fall back to the name. "custom" is accepted although no
    // template has that id. "HATS" matches two names that differ in case and finds neither, while
    // "Hats" matches one exactly.
    const Case cases[] = {
        {u"t1"_s, u"Mugs"_s, u"t1"_s},
        {u"gone"_s, u"Mugs"_s, {}},
        {u"custom"_s, {}, u"custom"_s},
        {{}, u"custom SETTINGS"_s, u"custom"_s},
        {{}, u"Tees (2025)"_s, u"t2"_s},
        {{}, u"tees (2024)"_s, u"t1"_s},
        {{}, u"Tees"_s, {}},
        {{}, u"mugs (3)"_s, u"t3"_s},
        {{}, u"Hats"_s, u"t5"_s},
        {{}, u"HATS"_s, {}},
        {{}, u"(2025)"_s, {}},
        {{}, {}, {}},
    };
    for (const Case& test : cases)
        EXPECT_EQ(list.find(test.id, test.name), test.found) << test.id.toStdString() << ' ' << test.name.toStdString();
    EXPECT_EQ(list.name(u"t3"_s), u"Mugs"_s);
    EXPECT_EQ(list.name(u"custom"_s), u"Custom settings"_s);
}

TEST(TemplateList, SortsByNameAndKeepsOrderOfEqualNames) {
    const TemplateList list({{u"t1"_s, named("b")},
                             {u"t2"_s, named("\uff5e")},
                             {u"t3"_s, named("\U0001f600")},
                             {u"t4"_s, named("a")},
                             {u"t5"_s, named("B")},
                             {u"t6"_s, named("a")}});
    QStringList ids;
    for (const TemplateList::Entry& entry : list.entries()) ids.append(entry.id);
    // Names are ordered by code point, so "B" comes before "a", and the two templates named "a"
    // keep their order t4, t6. Comparing UTF-16 units would put t3 before t2, because its
    // surrogate 0xD83D is smaller than 0xFF5E.
    EXPECT_EQ(ids, QStringList({u"t5"_s, u"t4"_s, u"t6"_s, u"t1"_s, u"t2"_s, u"t3"_s}));
}
