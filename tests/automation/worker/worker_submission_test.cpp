#include "worker_fixture.h"

#include <QElapsedTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// What a card says of its last click, on a marketplace that does more than answer it.
class WorkerSubmission : public Worker {
protected:
    struct Case {
        const char* name;
        int save_status = 200;
        std::optional<practice::SideRequest> side_request = {};
        std::optional<FailureKind> failure = {};
        std::chrono::milliseconds save_time{0};
    };

    WorkerSubmission() {
        for (const Field field : FIELDS) job_.listings_data.set_text(DE, field, {});
        job_.settings.skip_listing_on_edit = true;
        job_.settings.default_timeout_sec = 10;
        job_.settings.upload_timeout_sec = 10;
    }

    QString add_old_design() { return site_.add_design({.texts = {{u"en"_s, {.title = u"Dog on the moon"_s}}}}); }

    void expect(const Case& expected) {
        SCOPED_TRACE(expected.name);
        switches_.save_status = expected.save_status;
        switches_.side_request = expected.side_request;
        switches_.save_time = expected.save_time;
        site_.set(switches_);
        const Result result = run();
        if (expected.failure) {
            EXPECT_EQ(result.kind, *expected.failure);
            EXPECT_NE(result.error, QString());
        } else {
            EXPECT_EQ(result.error, QString());
        }
    }
};

TEST_F(WorkerSubmission, OfAnEditIsProvenByTheAnswers) {
    job_.design.edit_url = add_old_design();
    job_.settings.default_timeout_sec = 5;
    for (const Case& test :
         {Case{"another host is blocked", 200, practice::SideRequest::Blocked},
          Case{"slower than the default time-out", 200, {}, {}, 6s},
          Case{"refused beside a request that succeeds", 409, practice::SideRequest::Accepted, FailureKind::Failed},
          Case{"server error", 503, {}, FailureKind::ServerRefusal},
          Case{"a side request that stays open", 200, practice::SideRequest::Unanswered}})
        expect(test);
    job_.design.edit_url = site_.add_design({});
    expect(
        {"without a title, an answer that never comes", 200, practice::SideRequest::Unanswered, FailureKind::Failed});
}

TEST_F(WorkerSubmission, IsToldFromWhatThePageSendsBeside) {
    job_.design.edit_url = site_.add_design({});
    job_.settings.skip_listing_on_edit = false;
    switches_.note_pause = 300ms;
    switches_.one_address = true;
    switches_.other_host = true;
    expect(Case{"among notes without an end", 200, {}});
    job_.listings_data.set_text(EN, Field::Title, u"Dog on the moon"_s);
    expect({"refused, when the notes are not", 409, {}, FailureKind::Failed});
    EXPECT_EQ(site_.designs().first().saves, 1);

    switches_.note_pause = 0ms;
    switches_.save_status = 200;
    site_.set(switches_);
    EXPECT_EQ(run(script_at(u"submission"_s, "Date.now = () => -1000 * performance.now();")).error, QString())
        << "the computer's clock was set back";
}

TEST_F(WorkerSubmission, ThatIsRefusedSaysWhatTheMarketplaceSays) {
    switches_.save_status = 409;
    site_.set(switches_);
    const Result result = run(script_at(u"submission"_s, R"(
        document.body.insertAdjacentHTML('beforeend', '<p role="alert">Our prices have changed.</p>');
    )"));
    EXPECT_EQ(result.error,
              u"Automation ran, but the final submission failed. Please check the browser for errors.\n"
              u"The marketplace says: We could not save your design. Try again later."_s);
}

TEST_F(WorkerSubmission, OfANewDesignThatNobodySawIsNeverCalledRefused) {
    switches_.save_status = 409;
    site_.set(switches_);
    const Result result = run(script_at(u"submission"_s, R"(
        const { fetch } = window;
        window.fetch = (address, options) => fetch(address, { ...options, body: new TextEncoder().encode(options.body) });
    )"));
    EXPECT_EQ(result.kind, FailureKind::MaybeSubmitted);
}

TEST_F(WorkerSubmission, ThatNeverReachedTheMarketplaceIsNoSuccess) {
    job_.design.edit_url = add_old_design();
    job_.settings.default_timeout_sec = 5;
    switches_.redirects_guests = true;
    site_.set(switches_);
    const Result signed_out = run({{u"submission"_s, [this](auto&) { site_.sign_everyone_out(); }}});
    EXPECT_EQ(signed_out.kind, FailureKind::Failed);
    EXPECT_NE(signed_out.error, QString()) << "the answer was the sign-in page";

    const Result faulty_entry = run(script_at(u"submission"_s, R"(
        document.addEventListener('click', event => event.stopPropagation(), true);
    )"));
    EXPECT_EQ(faulty_entry.kind, FailureKind::Failed);
    EXPECT_NE(faulty_entry.error, QString()) << "the page has sent nothing";
    EXPECT_EQ(site_.designs().first().saves, 0);

    switches_.hides_requests = true;
    site_.set(switches_);
    job_.settings.skip_listing_on_edit = false;
    EXPECT_EQ(run().error, QString()) << "nobody sees what the page sends";
    EXPECT_EQ(site_.designs().first().saves, 1);
}

TEST_F(WorkerSubmission, OfADraftIsNotProvenByNotesAboutTheVisitor) {
    job_.settings.skip_listing_on_edit = false;
    job_.settings.upload_timeout_sec = 20;  // on a busy computer the page still sends after the first ten
    switches_.click_note_delay = 200ms;
    switches_.reports_errors = true;
    for (const QString& edit_url : {QString(), add_old_design()}) {
        SCOPED_TRACE(edit_url.toStdString());
        job_.design.edit_url = edit_url;
        switches_.required_field = practice::RequiredField::LastClick;
        site_.set(switches_);
        const Result refused = run();
        EXPECT_EQ(refused.kind, FailureKind::Failed);
        EXPECT_THAT(refused.error.toStdString(), testing::EndsWith("The marketplace says: Choose an age group."));

        const Result first_note = run(script_at(u"submission"_s, R"(
            document.addEventListener('click', () => fetch('/api/notes/accepted', { method: 'POST', body: '{}' }), { once: true });
        )"));
        EXPECT_EQ(first_note.kind, FailureKind::MaybeSubmitted) << "it goes where no note went before";

        switches_.required_field.reset();
        site_.set(switches_);
        EXPECT_EQ(run().error, QString());
    }
    EXPECT_EQ(site_.designs().size(), 2);
    for (const PracticeDesign& design : site_.designs()) EXPECT_EQ(design.saves, 1);
}

TEST_F(WorkerSubmission, OfAPublicationEndsWhereAnotherHostAsksForTheLogin) {
    job_.submit_action = u"publish"_s;
    job_.settings.upload_timeout_sec = 120;
    const Result result = run(script_at(u"submission"_s, R"(
        document.addEventListener('click', ({ target }) => {
            if (target.matches('.btn-submit')) location.assign(`https://127.0.0.1:${location.port}/signin`);
        }, true);
    )"));
    EXPECT_EQ(result.kind, FailureKind::MaybeSubmitted);
}

TEST_F(WorkerSubmission, ComesOnlyFromThePageThatTookTheListing) {
    job_.submit_action = u"publish"_s;
    EXPECT_EQ(
        run(script_at(u"submission"_s, "location.reload()")).error,
        u"The marketplace's page was loaded again or left while the listing was entered. Nothing was submitted."_s);
    EXPECT_TRUE(site_.designs().isEmpty());

    job_.design.edit_url = site_.add_design({});
    const QString another = site_.add_design({});
    EXPECT_EQ(run({{u"product_selection"_s, [&](auto&) { browser()->driver().open(another); }}}).error,
              u"The marketplace shows another design than the listing's own. Nothing was submitted."_s);
    for (const PracticeDesign& design : site_.designs()) EXPECT_EQ(design.saves, 0);
}

TEST_F(WorkerSubmission, OfANewDesignIsProvenByThePage) {
    for (const Case& test : {Case{"refused", 400, {}, FailureKind::Failed},
                             Case{"only a side request is refused", 200, practice::SideRequest::Refused},
                             Case{"a side request stays open", 200, practice::SideRequest::Unanswered}})
        expect(test);
    EXPECT_EQ(site_.designs().size(), 2);

    job_.submit_action = u"publish"_s;
    switches_.keeps_address = true;
    switches_.creation_time = 12s;
    switches_.creation_requests = 2;
    job_.settings.upload_timeout_sec = 30;
    expect({"created in several requests with pauses", 200, practice::SideRequest::Refused});
    EXPECT_EQ(site_.designs().size(), 3);
}

TEST_F(WorkerSubmission, IsNoSuccessBecauseAHastyPageSaysSo) {
    job_.submit_action = u"publish"_s;
    job_.settings.upload_timeout_sec = 20;
    switches_.ends_early = true;
    expect({"refused later", 409, {}, FailureKind::Failed, 3s});
    expect({"server error later", 503, {}, FailureKind::ServerTrouble, 3s});
    switches_.check_time = 3s;
    expect({"refused later, after a check", 409, {}, FailureKind::Failed});
    switches_.check_time = 0s;
    switches_.refusal = R"({"error": "Too many designs."})";
    expect({"an error in the answer", 200, {}, FailureKind::MaybeSubmitted, 3s});
    EXPECT_TRUE(site_.designs().isEmpty());

    switches_.refusal.clear();
    expect({"accepted later, beside a request that stays open", 200, practice::SideRequest::Unanswered, {}, 3s});
    switches_.hides_requests = true;
    expect({"seen by nobody", 200, {}});
    EXPECT_EQ(site_.designs().size(), 2);
}

TEST_F(WorkerSubmission, IsSoonOverWhereItNamesOnlyTheDesignsNumber) {
    job_.submit_action = u"publish"_s;
    job_.settings.default_timeout_sec = 60;
    job_.settings.upload_timeout_sec = 90;
    switches_.creation_requests = 2;
    QElapsedTimer timer;
    qint64 time_to_publish = 0;
    const Events measure{{u"submission"_s, [&](auto&) { timer.start(); }},
                         {u"look"_s, [&](auto&) { time_to_publish = timer.elapsed(); }}};
    using practice::EarlierSave;
    for (const auto& [save, time] : {std::pair{EarlierSave::BeforeLastClick, 200ms},
                                     {EarlierSave::BeforeLastClick, 3000ms},
                                     {EarlierSave::AfterLastClick, 200ms}}) {
        SCOPED_TRACE(practice::name_of(save));
        switches_.publishes_by_number = save;
        switches_.save_time = time;
        site_.set(switches_);
        EXPECT_EQ(run(measure).error, QString());
        EXPECT_LT(time_to_publish, 50'000);
        EXPECT_EQ(site_.designs().last().action, u"publish"_s);
    }
    EXPECT_EQ(site_.designs().size(), 3);
}

TEST_F(WorkerSubmission, OfASavedDesignThatIsNotPublishedIsNoSuccess) {
    job_.submit_action = u"publish"_s;
    switches_.publication_status = 409;
    for (const auto save : {practice::EarlierSave::BeforeLastClick, practice::EarlierSave::AfterLastClick}) {
        SCOPED_TRACE(practice::name_of(save));
        switches_.publishes_by_number = save;
        site_.set(switches_);
        EXPECT_EQ(run().kind, FailureKind::MaybeSubmitted);
        EXPECT_EQ(site_.designs().last().action, u"draft"_s);
    }
    job_.design.edit_url = site_.add_design({});
    job_.settings.skip_listing_on_edit = false;
    EXPECT_EQ(run().kind, FailureKind::MaybeSubmitted) << "an edit, which needs no sign of the page";
}

TEST_F(WorkerSubmission, WaitsForASlowUpload) {
    job_.settings.default_timeout_sec = 5;
    job_.settings.upload_timeout_sec = 60;
    switches_.upload_time = 10s;
    site_.set(switches_);
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"]}})");
    EXPECT_EQ(run().error, QString());
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_TRUE(site_.designs().first().artwork);
}
