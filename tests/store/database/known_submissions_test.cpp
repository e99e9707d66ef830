/*
 * Checks merge_submissions, which combines the listings of the store that stays in use with the
 * submissions known to a store it replaces. The first test compares two versions of one listing:
 * texts and picture must come from the kept version, while the design and its automation status
 * may come from the other. The second test covers submissions whose listing is missing from the
 * kept store. The helpers set the submission time and the submitted picture separately from the
 * listing's current picture, because the merge has to tell them apart.
 */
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
    // Only a submitted design gets this status, so the merge test can tell whether the status
    // moved along with the design.
    if (design.was_submitted()) record.automation_status = CardStatus::Success;
    return record;
}

/// Returns a design that was submitted on 24 December 2026 at `time`, which may include a time zone.
KnownDesign sent(const QString& id, const QString& time, const QString& picture = DOG) {
    KnownDesign design = KnownDesign::entered_by_user(id);
    design.sent_at = u"2026-12-24T"_s + time;
    // The submitted picture is independent of the record's image_path. A listing can therefore
    // show CAT although DOG was sent.
    design.sent.front_path = fingerprint_of_name(picture);
    return design;
}

KnownDesign unconfirmed(const QString& id, const QString& time) {
    KnownDesign design = sent(id, time);
    // Without a Design ID, this flag is what marks the design as possibly online.
    design.may_be_online_without_url = id.isEmpty();
    design.unconfirmed = design.sent;
    return design;
}

}  // namespace

/// If both stores contain a listing, its texts come from one of them, but its latest design may come from the other.
TEST(KnownSubmissions, KeepsLatestDesignOfListingInBothStores) {
    // A's submission has to survive the entered ID. Merged into a listing without a design, it
    // yields A and 10 o'clock again, but a listing that already has OTHER keeps it.
    const KnownDesign with_other_id =
        sent(u"A"_s, u"10:00:00"_s).with_entered_id(KnownDesign::entered_by_user(u"OTHER"_s), false);
    // Submission times count as instants, not as text: 20:00+09:00 is 11:00 UTC and 13:00+01:00 is
    // 12:00 UTC, so the second is later. If both times are equal, the design with an ID replaces
    // the unconfirmed one.
    const struct {
        const char* name;
        CardRecord kept;
        CardRecord replaced;
        QString design_id;  ///< expected Design ID of the merged listing
        QString hour;       ///< expected submission hour of the merged listing
        // This is 1 where the title or picture of the replaced version differs from the kept one,
        // so the submitted content has to be remembered apart from the listing.
        int past_count = 0;
    } cases[] = {
        {"uploaded since", listing(), listing(sent(u"A"_s, u"12:00:00"_s)), u"A"_s, u"12"_s},
        {"uploaded since with another title", listing(), listing(sent(u"A"_s, u"12:00:00"_s), DOG, u"Puppy"_s), u"A"_s,
         u"12"_s, 1},
        {"its picture changed since it was sent", listing(), listing(sent(u"A"_s, u"12:00:00"_s), CAT), u"A"_s, u"12"_s,
         1},
        {"edited since", listing(sent(u"A"_s, u"10:00:00"_s)), listing(sent(u"A"_s, u"12:00:00"_s)), u"A"_s, u"12"_s},
        {"edited before", listing(sent(u"A"_s, u"12:00:00"_s)), listing(sent(u"A"_s, u"10:00:00"_s)), u"A"_s, u"12"_s},
        {"in another time zone", listing(sent(u"A"_s, u"20:00:00+09:00"_s)), listing(sent(u"A"_s, u"13:00:00+01:00"_s)),
         u"A"_s, u"13"_s},
        {"a submission had just started", listing(unconfirmed({}, u"12:00:00"_s)), listing(sent(u"A"_s, u"12:00:00"_s)),
         u"A"_s, u"12"_s},
        {"submitted since without a response", listing(), listing(unconfirmed({}, u"12:00:00"_s)), {}, u"12"_s},
        {"another picture", listing({}, CAT), listing(sent(u"A"_s, u"12:00:00"_s)), {}, {}, 1},
        {"two designs", listing(sent(u"A"_s, u"10:00:00"_s)), listing(sent(u"B"_s, u"12:00:00"_s)), u"A"_s, u"10"_s},
        {"never submitted", listing(), listing(KnownDesign::entered_by_user(u"A"_s)), {}, {}},
        {"another Design ID entered since", listing(), listing(with_other_id), u"A"_s, u"10"_s},
        {"another Design ID entered before",
         listing(with_other_id),
         listing(sent(u"A"_s, u"12:00:00"_s)),
         u"OTHER"_s,
         {}},
    };
    for (const auto& [name, kept, replaced, design_id, hour, past_count] : cases) {
        SCOPED_TRACE(name);
        const KnownSubmissions merged =
            merge_submissions({{u"a"_s, 1, kept}, {u"b"_s, 2, listing()}}, {.listings = {{u"a"_s, 1, replaced}}});
        // The merge returns no listing if it has no design to transfer, so the kept version
        // stands.
        const CardRecord after = merged.listings.isEmpty() ? kept : *merged.listings.first().data;
        EXPECT_EQ(after.texts, kept.texts);
        EXPECT_EQ(after.image_path, kept.image_path);
        EXPECT_EQ(after.design.design_id, design_id);
        // The date and the "T" take up 11 characters, so "2026-12-24T13:00:00+01:00" gives "13".
        // An empty sent_at gives an empty string.
        EXPECT_EQ(after.design.sent_at.mid(11, 2), hour);
        EXPECT_EQ(after.design.may_be_online(), !design_id.isEmpty() || !hour.isEmpty());
        if (!merged.listings.isEmpty()) {
            EXPECT_EQ(after.automation_status, replaced.automation_status);
        }
        EXPECT_EQ(merged.past.size(), past_count);
    }
}

TEST(KnownSubmissions, ArchivesSubmissionsOfReplacedListings) {
    const CardRecord online = listing(sent(u"A"_s, u"12:00:00"_s));
    const PastSubmission older{.id = u"older"_s, .content = 7, .sent_on = QDate(2026, 1, 1)};
    const KnownSubmissions merged =
        merge_submissions({{u"c"_s, 1, online}}, {.listings = {{u"a"_s, 1, online},
                                                               {u"b"_s, 2, listing()},
                                                               {u"c"_s, 3, online},
                                                               {u"damaged"_s, 4, std::nullopt}},
                                                  .past = {older}});
    // Listing c has the same design in both stores, so nothing about it needs to change.
    EXPECT_TRUE(merged.listings.isEmpty());
    ASSERT_EQ(merged.past.size(), 2);
    // The archived listing comes before the older past submission. Listing b was never submitted
    // and the damaged row has no data, so neither adds an entry.
    EXPECT_EQ(merged.past[0].id, u"a");
    EXPECT_EQ(merged.past[0].sent_on, QDate(2026, 12, 24));
    EXPECT_TRUE(merged.past[0].is_archived);
    EXPECT_TRUE(merged.past[1].is_same_submission(older));
}
