/*
 * Checks that combo boxes given the same template list share one model while each keeps its own
 * selection and tooltip. A test passes a list and an id to show_choice, which must stay silent,
 * and then uses key presses to trigger template_chosen.
 */
#include "cards/template_combo.h"

#include "foundation/text.h"

#include <gtest/gtest.h>

#include <QTest>

using namespace Qt::StringLiterals;

TEST(TemplateCombo, BoxesShareModelButNotSelection) {
    const auto list_of = [](const Templates& templates) { return std::make_shared<const TemplateList>(templates); };
    const TemplateRecord tees(Json{{"name", "Tees"}});
    const SharedTemplateList before = list_of({{u"tees"_s, tees}});
    TemplateCombo first;
    TemplateCombo second;
    QStringList chosen;
    QObject::connect(&first, &TemplateCombo::template_chosen, &first, [&](const QString& id) { chosen.append(id); });
    first.show_choice(before, u"tees"_s);
    second.show_choice(before, {});
    EXPECT_EQ(first.model(), second.model());
    EXPECT_EQ(first.currentText(), u"Tees (0)");
    EXPECT_EQ(second.currentText(), u"— Please select a template —");
    second.show_choice(before, {}, u"Mugs"_s);
    EXPECT_TRUE(second.toolTip().contains(u"Mugs")) << "the tooltip must name the missing template";
    second.show_choice(list_of({{u"a"_s, tees}, {u"b"_s, tees}}), {}, u"tees"_s);
    EXPECT_EQ(second.toolTip(), text::plain_tooltip(u"There are 2 templates named \"tees\". Choose one."_s));

    // The row of "tees" moves down because "caps" comes before it. The selection must follow the
    // id, not the row.
    const SharedTemplateList after = list_of({{u"caps"_s, TemplateRecord(Json{{"name", "Caps"}})}, {u"tees"_s, tees}});
    first.show_choice(after, u"tees"_s);
    EXPECT_EQ(first.currentText(), u"Tees (0)");
    EXPECT_TRUE(chosen.isEmpty()) << "only the user's choices emit signals";
    // Steps up from "tees" through "caps" and "custom" to the placeholder, whose id is a null
    // string.
    QTest::keyClick(&first, Qt::Key_Up);
    QTest::keyClick(&first, Qt::Key_Up);
    QTest::keyClick(&first, Qt::Key_Up);
    EXPECT_EQ(chosen, QStringList({u"caps"_s, u"custom"_s, {}}));
    EXPECT_TRUE(chosen.last().isNull());
}
