/*
 * Tests how the uploader's message and question dialogs are shown, with a FakeUser that records
 * what appears and supplies the answer. One test covers the timing and contents of messages, the
 * other the result of a question.
 */
#include "uploader/queue_dialogs.h"

#include "support/fake_user.h"
#include "support/wait.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(QueueDialogs, AnswersClicksImmediatelyAndShowsStepsInsteadOfDetails) {
    FakeUser user;
    QWidget page;
    queue_dialogs::show(
        {.title = u"Title"_s, .text = u"A <b>text</b>"_s, .details = u"Details"_s, .show_immediately = true}, &page);
    ASSERT_EQ(user.dialogs.size(), 1);
    // This message lacks show_immediately and has steps to follow, so it comes later, and its
    // details hold the step and not the text "Details".
    queue_dialogs::show({u"Title"_s, u"Text"_s, u"Details"_s, {{u"Install it."_s}}}, &page);
    EXPECT_EQ(user.dialogs.size(), 1) << "other messages wait until the user has stopped typing";
    ASSERT_TRUE(wait_for([&] { return user.dialogs.size() == 2; }));
    EXPECT_EQ(user.dialogs[0].message, u"A <b>text</b>");
    EXPECT_EQ(user.dialogs[0].details, u"Details");
    EXPECT_TRUE(user.dialogs[1].details.contains(u"Install it."));
    EXPECT_FALSE(user.dialogs[1].details.contains(u"Details"));
}

TEST(QueueDialogs, ReturnsTrueOnlyIfConfirmed) {
    FakeUser user;
    QWidget page;
    for (const int answer : {QDialog::Rejected, QDialog::Accepted}) {
        user.answer = [answer](QDialog&) { return answer; };
        EXPECT_EQ(queue_dialogs::ask({u"Run Again?"_s, u"Text"_s, u"Run Again"_s}, &page), answer == QDialog::Accepted);
    }
}
