#include "automation/submission_outcome.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

constexpr SaveKind NEW_DRAFT{};
constexpr SaveKind NEW_PUBLICATION{.publishes = true};
constexpr SaveKind EDITED_DRAFT{.edits = true};
constexpr SaveKind EDITED_PUBLICATION{.edits = true, .publishes = true};

constexpr FailureKind REFUSED = FailureKind::Failed;
constexpr FailureKind LOST = FailureKind::MaybeSubmitted;
constexpr FailureKind SERVER_ERROR = FailureKind::ServerTrouble;

constexpr SubmissionVerdict::Kind ARRIVED = SubmissionVerdict::Arrived;

}  // namespace

TEST(SubmissionOutcome, IsToldFromTheAnswerAndTheLook) {
    const struct {
        const char* name;
        SaveKind save;
        std::optional<FailureKind> answer;  ///< none: accepted
        DesignLook::Finding finding;
        bool shows_save;
        std::optional<FailureKind> outcome;
    } cases[] = {
        {"accepted, nobody looked", NEW_DRAFT, {}, DesignLook::Broken, false, {}},
        {"accepted, the old state", EDITED_DRAFT, {}, DesignLook::OldState, false, {}},
        {"refused, but there", NEW_PUBLICATION, REFUSED, DesignLook::AsSent, true, {}},
        {"lost, but there in part", EDITED_PUBLICATION, LOST, DesignLook::Otherwise, true, {}},

        {"an edit's answer lost", EDITED_PUBLICATION, LOST, DesignLook::OldState, false, FailureKind::Failed},
        {"an edit's server error", EDITED_DRAFT, SERVER_ERROR, DesignLook::OldState, false, FailureKind::ServerRefusal},
        {"a draft that was so before", EDITED_DRAFT, LOST, DesignLook::AsSent, false, FailureKind::Failed},
        {"a publication that was so before", EDITED_PUBLICATION, LOST, DesignLook::AsSent, false, LOST},
        {"the same, refused", EDITED_PUBLICATION, REFUSED, DesignLook::AsSent, false, FailureKind::Failed},
        {"an edit that nobody saw", EDITED_DRAFT, LOST, DesignLook::NotOpened, false, LOST},
        {"an edit of a design that has gone", EDITED_PUBLICATION, LOST, DesignLook::NoDesign, false, LOST},

        {"a new draft's answer lost", NEW_DRAFT, LOST, DesignLook::NoDesign, false, LOST},
        {"a new publication's", NEW_PUBLICATION, LOST, DesignLook::NoDesign, false, LOST},
    };
    for (const auto& test : cases) {
        const steps::Submission submission{.verdict = {.kind = test.answer ? SubmissionVerdict::Lost : ARRIVED,
                                                       .failure = test.answer.value_or(LOST)}};
        const DesignLook look{.save = test.save, .finding = test.finding, .shows_save = test.shows_save};
        EXPECT_EQ(failure_of(submission, look), test.outcome) << test.name;
    }
}

TEST(SubmissionOutcome, OfAnEditThatMayHaveBeenAMereNoteIsWhatALookShows) {
    const struct {
        SaveKind save;
        DesignLook::Finding finding;
        bool shows_save;
        std::optional<FailureKind> outcome;
    } cases[] = {
        {EDITED_DRAFT, DesignLook::AsSent, true, {}},         {EDITED_DRAFT, DesignLook::Otherwise, false, {}},
        {EDITED_DRAFT, DesignLook::OldState, false, LOST},    {EDITED_DRAFT, DesignLook::AsSent, false, LOST},
        {EDITED_DRAFT, DesignLook::NotOpened, false, LOST},   {EDITED_DRAFT, DesignLook::Broken, false, LOST},
        {EDITED_PUBLICATION, DesignLook::AsSent, true, LOST},
    };
    for (const auto& [save, finding, shows_save, outcome] : cases)
        EXPECT_EQ(
            failure_of({.verdict = {.kind = save.publishes ? SubmissionVerdict::Open : ARRIVED, .needs_look = true}},
                       {.save = save, .finding = finding, .shows_save = shows_save}),
            outcome)
            << save.name().toStdString() << ' ' << finding;
}

TEST(SubmissionOutcome, AnAddressAloneProvesNothing) {
    const DesignLook nothing{.save = NEW_DRAFT, .finding = DesignLook::NoDesign};
    EXPECT_EQ(failure_of({.verdict = {.kind = ARRIVED, .rests_on_address = true}}, nothing), LOST);
    EXPECT_EQ(failure_of({.verdict = {.kind = SubmissionVerdict::Refused}}, nothing), FailureKind::Failed);

    const DesignLook draft_or_published{.save = NEW_PUBLICATION, .finding = DesignLook::AsSent, .shows_save = true};
    EXPECT_EQ(failure_of({.may_be_draft = true}, draft_or_published), REFUSED);

    const steps::Submission guessed{
        .verdict = {.kind = ARRIVED}, .edit_url = u"address"_s, .is_edit_url_guessed = true};
    EXPECT_EQ(proven_address(guessed, nothing), QString());
    EXPECT_EQ(proven_address(guessed, {.as_sent = {{u"title EN"_s, u"text"_s}}}), u"address"_s);
}
