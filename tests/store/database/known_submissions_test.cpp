#include "store/database/known_submissions.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QString DOG = u"/art/dog.png"_s;
const QString CAT = u"/art/cat.png"_s;

CardRecord listing(const KnownDesign& design = {}, const QString& picture = DOG, const QString& title = u"Dog"_s) {
    CardRecord record;
    record.texts.set_text(ENGLISH, Field::Title, title);
    record.image_path = picture;
    record.design = design;
    if (design.was_sent()) record.automation_status = CardStatus::Success;
    return record;
}

/// At that hour of one day; a time zone may follow.
KnownDesign sent(const QString& id, const QString& hour, const QString& picture = DOG) {
    KnownDesign design = KnownDesign::named(id);
    design.sent_at = u"2026-12-24T"_s + hour;
    design.sent.front_path = mark_of_name(picture);
    return design;
}

KnownDesign unproven(const QString& id, const QString& hour) {
    KnownDesign design = sent(id, hour);
    design.may_be_submitted = id.isEmpty();
    design.tried = design.sent;
    return design;
}

}  // namespace

/// One side brings the texts, the other may know more of the marketplace.
TEST(OnlineFacts, OfAListingThatBothSidesKnowTheLatestDesignStays) {
    const KnownDesign with_other_id = sent(u"A"_s, u"10:00:00"_s).followed_by(KnownDesign::named(u"OTHER"_s), false);
    const struct {
        const char* name;
        CardRecord staying;
        CardRecord replaced;
        QString design_id;  ///< then
        QString hour;       ///< when that was sent
        int traces = 0;
    } cases[] = {
        {"uploaded since", listing(), listing(sent(u"A"_s, u"12:00:00"_s)), u"A"_s, u"12"_s},
        {"uploaded since with another title", listing(), listing(sent(u"A"_s, u"12:00:00"_s), DOG, u"Puppy"_s), u"A"_s,
         u"12"_s, 1},
        {"its picture changed since it was sent", listing(), listing(sent(u"A"_s, u"12:00:00"_s), CAT), u"A"_s, u"12"_s,
         1},
        {"corrected since", listing(sent(u"A"_s, u"10:00:00"_s)), listing(sent(u"A"_s, u"12:00:00"_s)), u"A"_s,
         u"12"_s},
        {"corrected before", listing(sent(u"A"_s, u"12:00:00"_s)), listing(sent(u"A"_s, u"10:00:00"_s)), u"A"_s,
         u"12"_s},
        {"by another clock", listing(sent(u"A"_s, u"20:00:00+09:00"_s)), listing(sent(u"A"_s, u"13:00:00+01:00"_s)),
         u"A"_s, u"13"_s},
        {"a run had just begun", listing(unproven({}, u"12:00:00"_s)), listing(sent(u"A"_s, u"12:00:00"_s)), u"A"_s,
         u"12"_s},
        {"an answer was lost since", listing(), listing(unproven({}, u"12:00:00"_s)), {}, u"12"_s},
        {"another picture", listing({}, CAT), listing(sent(u"A"_s, u"12:00:00"_s)), {}, {}, 1},
        {"two designs", listing(sent(u"A"_s, u"10:00:00"_s)), listing(sent(u"B"_s, u"12:00:00"_s)), u"A"_s, u"10"_s},
        {"never sent", listing(), listing(KnownDesign::named(u"A"_s)), {}, {}},
        {"another one named since", listing(), listing(with_other_id), u"A"_s, u"10"_s},
        {"another one named before", listing(with_other_id), listing(sent(u"A"_s, u"12:00:00"_s)), u"OTHER"_s, {}},
    };
    for (const auto& [name, staying, replaced, design_id, hour, traces] : cases) {
        SCOPED_TRACE(name);
        const OnlineFacts facts =
            facts_that_stay({{u"a"_s, 1, staying}, {u"b"_s, 2, listing()}}, {.listings = {{u"a"_s, 1, replaced}}});
        const CardRecord after = facts.listings.isEmpty() ? staying : *facts.listings.first().data;
        EXPECT_EQ(after.texts, staying.texts);
        EXPECT_EQ(after.image_path, staying.image_path);
        EXPECT_EQ(after.design.design_id, design_id);
        EXPECT_EQ(after.design.sent_at.mid(11, 2), hour);
        EXPECT_EQ(after.design.may_be_online(), !design_id.isEmpty() || !hour.isEmpty());
        if (!facts.listings.isEmpty()) {
            EXPECT_EQ(after.automation_status, replaced.automation_status);
        }
        EXPECT_EQ(facts.traces.size(), traces);
    }
}

TEST(OnlineFacts, WhatGoesLeavesATraceUnlessItWasNeverSent) {
    const CardRecord online = listing(sent(u"A"_s, u"12:00:00"_s));
    const EarlierListing older{.id = u"older"_s, .look = 7, .sent_on = QDate(2026, 1, 1)};
    const OnlineFacts facts = facts_that_stay({{u"c"_s, 1, online}}, {.listings = {{u"a"_s, 1, online},
                                                                                   {u"b"_s, 2, listing()},
                                                                                   {u"c"_s, 3, online},
                                                                                   {u"damaged"_s, 4, std::nullopt}},
                                                                      .traces = {older}});
    EXPECT_TRUE(facts.listings.isEmpty());
    ASSERT_EQ(facts.traces.size(), 2);
    EXPECT_EQ(facts.traces[0].id, u"a");
    EXPECT_EQ(facts.traces[0].sent_on, QDate(2026, 12, 24));
    EXPECT_TRUE(facts.traces[0].is_gone);
    EXPECT_TRUE(facts.traces[1].tells_the_same_as(older));
}
