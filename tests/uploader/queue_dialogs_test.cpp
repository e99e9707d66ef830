#include "uploader/queue_dialogs.h"

#include "support/fake_user.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(QueueDialogs, ShowStepsInPlaceOfDetails) {
    FakeUser user;
    QWidget page;
    queue_dialogs::show({u"Title"_s, u"A <b>text</b>"_s, u"Details"_s}, &page);
    queue_dialogs::show({u"Title"_s, u"Text"_s, u"Details"_s, {{u"Install it."_s}}}, &page);
    ASSERT_EQ(user.dialogs.size(), 2);
    EXPECT_EQ(user.dialogs[0].message, u"A <b>text</b>");
    EXPECT_EQ(user.dialogs[0].details, u"Details");
    EXPECT_TRUE(user.dialogs[1].details.contains(u"Install it."));
    EXPECT_FALSE(user.dialogs[1].details.contains(u"Details"));
}

TEST(QueueDialogs, OnlyAYesGoesOn) {
    FakeUser user;
    QWidget page;
    int confirmed = 0;
    for (const int answer : {QDialog::Rejected, QDialog::Accepted}) {
        user.answer = [answer](QDialog&) { return answer; };
        queue_dialogs::ask(
            {u"Run Again?"_s, u"Text"_s, u"Run Again"_s}, [&confirmed] { ++confirmed; }, &page);
        EXPECT_EQ(confirmed, answer);
    }
}
