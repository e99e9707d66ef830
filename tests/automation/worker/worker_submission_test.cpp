/*
 * Takes the worker through the final submission on a practice marketplace and checks whether it
 * reports success, a failure or an unconfirmed outcome, the last being for cases where the design
 * may have been saved or published without proof. Switches shape the site's answers and delays,
 * while scripts injected at the submission stage change what the page sends or shows. The tests
 * compare the run's result with the designs that the site has recorded. Job, switches and designs
 * carry over from run to run within a test, so the expected counts depend on the order of the
 * cases.
 */
#include "worker_fixture.h"

#include <QElapsedTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Fixture for submissions on pages that send other requests besides the one that saves the design.
class WorkerSubmission : public WorkerTest {
protected:
    // Describes how the site answers one submission and what the run must conclude. Without a
    // failure, the run has to end with no error.
    struct Case {
        const char* name;
        int save_status = 200;
        std::optional<practice::AnalyticsOutcome> analytics_outcome = {};
        std::optional<FailureKind> failure = {};
        std::chrono::milliseconds save_delay{0};
    };

    WorkerSubmission() {
        for (const Field field : FIELDS) job_.listings_data.set_text(DE, field, {});
        job_.settings.skip_listing_on_edit = true;
        // Tests with slower answers raise the upload timeout, and those that need to tell the two
        // timeouts apart set both.
        job_.settings.default_timeout_sec = 10;
        job_.settings.upload_timeout_sec = 10;
    }

    // Returns the address under which the new design can be edited, ready for the job's edit_url.
    QString add_existing_design() { return site_.add_design({.texts = {{u"en"_s, {.title = u"Dog on the moon"_s}}}}); }

    // Sets all three switches even if the case leaves them at their defaults, so that nothing of
    // the previous case remains. Other switches keep the values the test has given them.
    void expect(const Case& expected) {
        SCOPED_TRACE(expected.name);
        switches_.save_status = expected.save_status;
        switches_.analytics_outcome = expected.analytics_outcome;
        switches_.save_delay = expected.save_delay;
        site_.set(switches_);
        const Result result = run();
        if (expected.failure) {
            EXPECT_EQ(result.kind, *expected.failure);
            EXPECT_NE(result.error, QString());
            // The flag may be set only if the job publishes and the outcome is unconfirmed. For a
            // draft it must be false, whatever the failure.
            EXPECT_EQ(result.may_have_published, job_.publishes() && is_unconfirmed(*expected.failure));
        } else {
            EXPECT_EQ(result.error, QString());
        }
    }
};

TEST_F(WorkerSubmission, ConfirmsEditByItsResponse) {
    job_.design.edit_url = add_existing_design();
    // One case below delays the save by six seconds, which is beyond this timeout but within the
    // upload timeout. Waiting for the response must therefore follow the longer one.
    job_.settings.default_timeout_sec = 5;
    job_.settings.upload_timeout_sec = 20;
    switches_.starts_with_closed_sections = true;  // so the form shows no title at first
    for (const Case& test : {Case{"a request to another host is blocked", 200, practice::AnalyticsOutcome::Blocked},
                             Case{"slower than the default timeout", 200, {}, {}, 6s},
                             Case{"refused while another request succeeds", 409, practice::AnalyticsOutcome::Accepted,
                                  FailureKind::Failed},
                             Case{"server error", 503, {}, FailureKind::FailedServerError},
                             Case{"another request stays pending", 200, practice::AnalyticsOutcome::Unanswered}})
        expect(test);
    // A design without a title gives the run no text by which to recognize the save among the
    // page's requests, so the pending one can't be ruled out.
    job_.design.edit_url = site_.add_design({});
    job_.settings.upload_timeout_sec = 10;
    expect({"without a title, another request stays pending", 200, practice::AnalyticsOutcome::Unanswered,
            FailureKind::Failed});
}

/// Otherwise, the queue would run the listing again, which could create a second design.
TEST_F(WorkerSubmission, IsUnconfirmedIfConnectionIsLostAfterUnclearResponse) {
    job_.submit_action = u"publish"_s;
    job_.settings.upload_timeout_sec = 20;
    // The status remains 200 while the body speaks of an error, so the response proves neither
    // success nor refusal.
    switches_.refusal = R"({"error": "Try again."})";
    site_.set(switches_);
    const Result result =
        run(script_at(u"submission"_s, "Object.defineProperty(navigator, 'onLine', { value: false });"));
    EXPECT_EQ(result.kind, FailureKind::Unconfirmed) << result.error.toStdString();
    EXPECT_EQ(warnings(), QStringList{u"The marketplace did not confirm the publication: The marketplace's response "
                                      "does not confirm the submission."_s});
}

TEST_F(WorkerSubmission, DistinguishesSaveFromAnalyticsRequests) {
    job_.design.edit_url = site_.add_design({});
    job_.settings.skip_listing_on_edit = false;
    // Requests keep coming for the whole run, so waiting until the page falls silent would never
    // end.
    switches_.analytics_interval = 300ms;
    switches_.uses_single_url = true;
    switches_.other_host = true;
    expect(Case{"saved among endless analytics requests", 200, {}});
    job_.listings_data.set_text(EN, Field::Title, u"Dog on the moon"_s);
    expect({"refused while analytics requests are accepted", 409, {}, FailureKind::Failed});
    // The save from the first case is the only one counted, since the site answered the second
    // with 409.
    EXPECT_EQ(site_.designs().first().saves, 1);

    switches_.analytics_interval = 0ms;
    switches_.save_status = 200;
    site_.set(switches_);
    // Lets the page's clock run backwards: two seconds after loading it returns -2000, a second
    // later -3000. Requests ordered by this clock would appear in reverse, so the save could seem
    // older than the click.
    EXPECT_EQ(run(script_at(u"submission"_s, "Date.now = () => -1000 * performance.now();")).error, QString())
        << "the computer's clock was set back";
}

TEST_F(WorkerSubmission, ReportsMarketplacesReasonForRefusal) {
    job_.settings.upload_timeout_sec = 20;
    switches_.save_status = 409;
    site_.set(switches_);
    // The alert about prices is there before the click and must not be quoted as the reason. The
    // real message disappears three seconds after the click, so the run has to note it while it is
    // visible.
    const Result result = run(script_at(u"submission"_s, R"(
        document.body.insertAdjacentHTML('beforeend', '<p role="alert">Our prices have changed.</p>');
        const hideReason = () => document.querySelector('.submission .message').hidden = true;
        document.getElementById('draft-button').addEventListener('click', () => setTimeout(hideReason, 3000));
    )"));
    EXPECT_EQ(result.error,
              u"Automation ran, but the final submission failed. Please check the browser for errors.\n"
              u"The marketplace says: We could not save your design. Try again later."_s);
}

TEST_F(WorkerSubmission, ReportsUnrecognizedSaveAsUnconfirmed) {
    switches_.save_status = 409;
    switches_.fetch_variant = practice::FetchVariant::Fetch;
    site_.set(switches_);
    // Turns the body of each request into bytes, which can't be searched for the listing's title.
    // The page must use fetch for this to take effect, hence the switch above.
    const Result result = run(script_at(u"submission"_s, R"(
        const { fetch } = window;
        window.fetch = (address, options) => fetch(address, { ...options, body: new TextEncoder().encode(options.body) });
    )"));
    // The site has refused the save, but the run can't tell which request was the save. It must
    // not present the refusal as certain.
    EXPECT_EQ(result.kind, FailureKind::Unconfirmed);
}

TEST_F(WorkerSubmission, FailsIfSaveDidNotReachMarketplace) {
    job_.design.edit_url = add_existing_design();
    job_.settings.default_timeout_sec = 5;
    job_.settings.upload_timeout_sec = 20;
    switches_.redirects_guests = true;
    site_.set(switches_);
    // The session ends right before the save, so the site redirects the request. A response that
    // arrives without an error status is therefore no proof of a save.
    const Result signed_out = run({{u"submission"_s, [this](auto&) { site_.sign_everyone_out(); }}});
    EXPECT_EQ(signed_out.kind, FailureKind::Failed);
    EXPECT_NE(signed_out.error, QString()) << "the response was the sign-in page";

    // The listener runs in the capture phase and stops the click before it reaches the button, so
    // the page's own handlers never see it.
    const Result without_request = run(script_at(u"submission"_s, R"(
        document.addEventListener('click', event => event.stopPropagation(), true);
    )"));
    EXPECT_EQ(without_request.kind, FailureKind::Failed);
    EXPECT_NE(without_request.error, QString()) << "the page has sent nothing";
    // Covers both runs above: neither the redirected request nor the swallowed click may have
    // changed the design.
    EXPECT_EQ(site_.designs().first().saves, 0);

    // If requests can't be observed, the absence of one says nothing. The run must not report a
    // failure as it did for the swallowed click.
    switches_.hides_requests = true;
    site_.set(switches_);
    job_.settings.skip_listing_on_edit = false;
    EXPECT_EQ(run().error, QString()) << "the run can't detect the page's requests";
    EXPECT_EQ(site_.designs().first().saves, 1);
}

TEST_F(WorkerSubmission, DoesNotMistakeAnalyticsRequestsForSave) {
    job_.settings.skip_listing_on_edit = false;
    job_.settings.upload_timeout_sec = 20;  // saving may take more than ten seconds on a busy computer
    switches_.click_report_delay = 200ms;
    switches_.reports_errors = true;
    // An empty address means a new design. The existing one is created before the loop starts, so
    // the site already holds it during the first pass.
    for (const QString& edit_url : {QString(), add_existing_design()}) {
        SCOPED_TRACE(edit_url.toStdString());
        job_.design.edit_url = edit_url;
        switches_.required_field = practice::RequiredField::LastClick;
        site_.set(switches_);
        const Result refused = run();
        EXPECT_EQ(refused.kind, FailureKind::Failed);
        EXPECT_THAT(refused.error.toStdString(), testing::EndsWith("The marketplace says: Choose an age group."));

        // The required field is still missing, so the page continues to refuse the design. The
        // added request succeeds and goes out right after the click, which makes it look like a
        // save.
        const Result analytics_request = run(script_at(u"submission"_s, R"(
            document.addEventListener('click', () => fetch('/api/analytics/accepted', { method: 'POST', body: '{}' }), { once: true });
        )"));
        EXPECT_EQ(analytics_request.kind, FailureKind::Unconfirmed)
            << "no analytics request went to this address before the click";

        switches_.required_field.reset();
        site_.set(switches_);
        EXPECT_EQ(run().error, QString());
    }
    // One design existed from the start and one was created by the last run of the first pass. The
    // refused runs must not have added any.
    EXPECT_EQ(site_.designs().size(), 2);
    for (const PracticeDesign& design : site_.designs()) EXPECT_EQ(design.saves, 1);
}

TEST_F(WorkerSubmission, StopsWaitingIfAnotherHostAsksForLogin) {
    job_.submit_action = u"publish"_s;
    job_.settings.upload_timeout_sec = 120;
    // Leaves for a sign-in page on another host as soon as the final button is clicked. The
    // capture phase puts this ahead of the button's own handlers.
    const Result result = run(script_at(u"submission"_s, R"(
        document.addEventListener('click', ({ target }) => {
            if (target.matches('.btn-submit')) location.assign(`https://127.0.0.1:${location.port}/signin`);
        }, true);
    )"));
    // The final click has been made, so the run can't claim that nothing was published.
    EXPECT_EQ(result.kind, FailureKind::Unconfirmed);
}

TEST_F(WorkerSubmission, SubmitsOnlyFromPageWithListing) {
    job_.submit_action = u"publish"_s;
    // The reload discards what was entered, so submitting afterwards would send a form without the
    // listing.
    EXPECT_EQ(
        run(script_at(u"submission"_s, "location.reload()")).error,
        u"The marketplace's page was reloaded or closed while the listing was being entered. Nothing was submitted."_s);
    EXPECT_TRUE(site_.designs().isEmpty());

    job_.design.edit_url = site_.add_design({});
    const QString another = site_.add_design({});
    // Another design is opened after the run has started with its own. Both have no title, so the
    // address has to reveal the difference.
    EXPECT_EQ(run({{u"product_selection"_s, [&](auto&) { browser()->driver().open(another); }}}).error,
              u"The marketplace is showing a different design. Nothing was submitted."_s);
    for (const PracticeDesign& design : site_.designs()) EXPECT_EQ(design.saves, 0);
}

TEST_F(WorkerSubmission, FollowsDesignToNewAddress) {
    const QString own = site_.add_design({.texts = {{u"en"_s, {.title = u"Cat on the moon"_s}}}});
    const QString other = site_.add_design({.texts = {{u"en"_s, {.title = u"Dog"_s}}}});
    // Both addresses redirect to an existing design. The run may follow only the one to the design
    // with the title "Cat on the moon", and must stop at "Dog".
    for (const auto& [name, target] : {std::pair(u"moved"_s, own), std::pair(u"deleted"_s, other)}) {
        // The script stays in the browser for later runs, so each one is tied to a single path and
        // leaves other pages alone.
        browser()->driver().add_preload_script(
            u"if (location.pathname === '/designs/%1/edit') location.replace('%2');"_s.arg(name, target));
        job_.design.edit_url = site_.address(u"/designs/%1/edit"_s.arg(name));
        const QString error = run().error;
        EXPECT_EQ(error, target == own ? QString()
                                       : u"The marketplace is showing a different design. Nothing was submitted."_s);
    }
    EXPECT_EQ(site_.designs().first().saves, 1);
    EXPECT_EQ(site_.designs().last().saves, 0);
}

TEST_F(WorkerSubmission, ConfirmsNewDesignByPage) {
    job_.settings.upload_timeout_sec = 30;
    for (const Case& test : {Case{"refused", 400, {}, FailureKind::Failed},
                             Case{"only another request is refused", 200, practice::AnalyticsOutcome::Refused},
                             Case{"another request stays pending", 200, practice::AnalyticsOutcome::Unanswered}})
        expect(test);
    // The refused case creates nothing and the other two create one design each.
    EXPECT_EQ(site_.designs().size(), 2);

    job_.submit_action = u"publish"_s;
    // With the address unchanged after the save, the run needs other evidence. The creation also
    // takes twelve seconds, longer than the default timeout of ten but within the upload timeout.
    switches_.keeps_address = true;
    switches_.creation_time = 12s;
    switches_.creation_requests = 2;
    expect({"created in several requests with pauses", 200, practice::AnalyticsOutcome::Refused});
    EXPECT_EQ(site_.designs().size(), 3);
}

TEST_F(WorkerSubmission, DoesNotTrustPrematureConfirmation) {
    job_.submit_action = u"publish"_s;
    job_.settings.upload_timeout_sec = 20;
    // The page now announces success before the site has answered. The save delay of three seconds
    // in the cases below puts the answer clearly after that message.
    switches_.confirms_early = true;
    expect({"refused later", 409, {}, FailureKind::Failed, 3s});
    expect({"server error later", 503, {}, FailureKind::UnconfirmedServerError, 3s});
    // Here the wait comes from a separate validation request, so the case has no save delay. A
    // successful validation must not be taken for the save.
    switches_.validation_time = 2s;
    expect({"refused later, after a validation request", 409, {}, FailureKind::Failed});
    switches_.validation_time = 0s;
    // The refusal is now in the body of a response with status 200. That is less certain than an
    // error status, so the outcome is unconfirmed rather than failed.
    switches_.refusal = R"({"error": "Too many designs."})";
    expect({"an error in the response", 200, {}, FailureKind::Unconfirmed, 3s});
    // None of the four attempts so far may have left a design, whatever the page announced.
    EXPECT_TRUE(site_.designs().isEmpty());

    switches_.refusal.clear();
    expect(
        {"accepted later, while another request stays pending", 200, practice::AnalyticsOutcome::Unanswered, {}, 3s});
    switches_.hides_requests = true;
    expect({"accepted, but the requests can't be detected", 200, {}});
    // Only the last two runs were accepted.
    EXPECT_EQ(site_.designs().size(), 2);
}

TEST_F(WorkerSubmission, FinishesSoonIfRequestContainsOnlyDesignId) {
    job_.submit_action = u"publish"_s;
    // Both timeouts lie above the limit of 50 seconds checked below. A run that merely waits for
    // one of them to expire would therefore fail the test.
    job_.settings.default_timeout_sec = 60;
    job_.settings.upload_timeout_sec = 90;
    switches_.creation_requests = 2;
    QElapsedTimer timer;
    qint64 time_to_publish = 0;
    // Measures from the start of the submission to the check of the finished design, so entering
    // the listing doesn't count.
    const Events measure{{u"submission"_s, [&](auto&) { timer.start(); }},
                         {u"design_check"_s, [&](auto&) { time_to_publish = timer.elapsed(); }}};
    using practice::SaveTime;
    // Covers a save that is answered quickly before the last click, one that takes three seconds,
    // and one sent only after that click. In all three, the publishing request itself carries no
    // title to search for.
    for (const auto& [save, time] : {std::pair{SaveTime::BeforeLastClick, 200ms},
                                     {SaveTime::BeforeLastClick, 3000ms},
                                     {SaveTime::AfterLastClick, 200ms}}) {
        SCOPED_TRACE(practice::name_of(save));
        switches_.publishes_by_id = save;
        switches_.save_delay = time;
        site_.set(switches_);
        EXPECT_EQ(run(measure).error, QString());
        EXPECT_LT(time_to_publish, 50'000);
        EXPECT_EQ(site_.designs().last().action, u"publish"_s);
    }
    EXPECT_EQ(site_.designs().size(), 3);
}

TEST_F(WorkerSubmission, ReportsSavedButUnpublishedDesignAsUnconfirmed) {
    job_.submit_action = u"publish"_s;
    // The save still succeeds and only the request that publishes the design is refused. A
    // successful save must not pass for a publication.
    switches_.publication_status = 409;
    for (const auto save : {practice::SaveTime::BeforeLastClick, practice::SaveTime::AfterLastClick}) {
        SCOPED_TRACE(practice::name_of(save));
        switches_.publishes_by_id = save;
        site_.set(switches_);
        EXPECT_EQ(run().kind, FailureKind::Unconfirmed);
        // The site has kept the design as a draft, so reporting a plain failure would hide that it
        // exists.
        EXPECT_EQ(site_.designs().last().action, u"draft"_s);
    }
    job_.design.edit_url = site_.add_design({});
    job_.settings.skip_listing_on_edit = false;
    EXPECT_EQ(run().kind, FailureKind::Unconfirmed) << "an edit, which needs no confirmation on the page";

    switches_.publishes_by_id = practice::SaveTime::BeforeLastClick;
    switches_.publication_status = 503;
    site_.set(switches_);
    job_.settings.upload_timeout_sec = 20;
    // The title differs from the job's, so the check can tell whether this run has saved its own
    // text.
    job_.design.edit_url = site_.add_design({.texts = {{u"en"_s, {.title = u"Dog on the moon"_s}}}});
    const Result edit = run();
    EXPECT_TRUE(edit.check.confirms_save) << edit.check.reason.toStdString();
    EXPECT_EQ(edit.kind, FailureKind::UnconfirmedServerError) << "the new title was saved, but not published";

    // Without the final button, the run can't publish. This makes the outcome a definite failure,
    // though the first click may already have stored a draft.
    switches_.missing = {u"button.btn-submit"_s};
    site_.set(switches_);
    job_.listings_data.set_text(EN, Field::Title, u"Third title"_s);
    const Result without_final_click = run();
    EXPECT_EQ(without_final_click.kind, FailureKind::Failed);
    EXPECT_TRUE(without_final_click.may_have_left_draft) << "the first click has saved the design";

    // The save no longer happens at the first click, so the same missing button now leaves nothing
    // behind.
    switches_.publishes_by_id.reset();
    site_.set(switches_);
    EXPECT_FALSE(run().may_have_left_draft) << "the first click has sent nothing";
}

TEST_F(WorkerSubmission, IsUnconfirmedIfPageShowsMessageInsteadOfEndOfPublishing) {
    job_.submit_action = u"publish"_s;
    job_.settings.skip_listing_on_edit = false;
    // Takes away the button that appears once publishing has ended, so the run has to rely on the
    // saved design and on messages.
    switches_.missing = {u"button#redirect-manage"_s};
    site_.set(switches_);
    const auto run_with_message = [this](const QString& message, bool is_brief) {
        // Shows the message when the final button is clicked. The alert contains another alert and
        // a button, but the error must quote the text alone, without "Close". A brief message
        // disappears after two seconds, so the run has to catch it before then.
        return run(script_at(u"submission"_s, R"(
            const [text, isBrief] = arguments;
            const message = document.createElement('p');
            message.role = 'alert';
            message.innerHTML = `<p role="alert">${text}</p> <button>Close</button>`;
            document.addEventListener('click', ({ target }) => {
                if (!target.matches('.btn-submit')) return;
                document.body.append(message);
                if (isBrief) setTimeout(() => message.remove(), 2000);
            });
        )",
                             {message, Json(is_brief)}));
    };
    // Must come first, because the edits below use the address of the design it creates.
    const Result published = run_with_message(u"Creating products."_s, true);
    EXPECT_EQ(published.error, QString()) << "the saved design proves the publication";

    const struct {
        QString title;
        QString edit_url;
        QString message;
        bool is_brief;  ///< whether the message disappears after some time
    } cases[] = {
        {u"New publication"_s, {}, u"Limit reached."_s, false},
        {u"Edit"_s, published.edit_url, u"Limit reached."_s, false},
        {u"Edit with a brief message"_s, published.edit_url, u"Saved as a draft."_s, true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.title.toStdString());
        job_.design.edit_url = test.edit_url;
        // Each case enters a title of its own, so a text saved by an earlier run can't confirm
        // this one.
        job_.listings_data.set_text(EN, Field::Title, test.title);
        const Result result = run_with_message(test.message, test.is_brief);
        // The save is confirmed, yet the page's message leaves open whether the design was also
        // published. The result has to reflect both.
        EXPECT_TRUE(result.check.confirms_save) << result.check.reason.toStdString();
        EXPECT_EQ(result.kind, FailureKind::Unconfirmed);
        EXPECT_THAT(result.error.toStdString(),
                    testing::EndsWith("The marketplace says: " + test.message.toStdString()));
        EXPECT_NE(result.edit_url, QString()) << "the next run edits the same design";
    }
}

/// Otherwise, the next run would publish the listing a second time.
TEST_F(WorkerSubmission, RecognizesPublicationWithoutFinalClick) {
    job_.submit_action = u"publish"_s;
    job_.settings.upload_timeout_sec = 120;
    switches_.creation_time = 20s;  // longer than the default timeout
    switches_.keeps_address = true;
    site_.set(switches_);
    // Clicks the final button as soon as its dialog is added, then removes the dialog, so the run
    // finds nothing to click. The link in the header leads to an unrelated design, which must not
    // be reported as the new one.
    const Result result = run(script_at(u"submission"_s, R"(
        new MutationObserver(() => {
            const button = document.querySelector('.btn-submit');
            button?.click();
            button?.closest('.modal').remove();
        }).observe(document.body, { childList: true });
        document.querySelector('header').insertAdjacentHTML('beforeend', '<a href="/designs/OLDER/edit">Last design</a>');
    )"));
    EXPECT_EQ(result.error, QString());
    // No address is known for the new design. An empty one is better than that of the older
    // design.
    EXPECT_EQ(result.edit_url, QString());
    EXPECT_EQ(site_.designs().size(), 1);
}

/// After the user's click, the design page is replaced by the next one.
TEST_F(WorkerSubmission, DoesNotPublishAgainIfUserMakesFinalClick) {
    job_.submit_action = u"publish"_s;
    switches_.fetch_variant = practice::FetchVariant::Fetch;
    site_.set(switches_);
    const struct {
        const char* name;
        bool is_binary;    ///< whether the requests can't be searched for the title
        bool is_reloaded;  ///< whether the browser loads the next page, instead of a script showing it
    } variants[] = {{"text", false, true}, {"binary", true, true}, {"not reloaded", false, false}};
    for (const auto& variant : variants) {
        SCOPED_TRACE(variant.name);
        const qsizetype earlier = site_.designs().size();
        // Acts as the user: it clicks the final button and then leaves the page as soon as
        // publishing has ended, either by its button or by replacing the content. The run thereby
        // loses the page that would confirm the publication. Requests without a body are passed on
        // unchanged.
        const Result result = run(script_at(u"submission"_s, R"(
            const { fetch } = window;
            const [isBinary, isReloaded] = arguments;
            const encode = (body) => (isBinary && body ? new TextEncoder().encode(body) : body);
            window.fetch = (address, options) => fetch(address, { ...options, body: encode(options?.body) });
            new MutationObserver(() => {
                document.querySelector('.btn-submit')?.click();
                const button = document.querySelector('#redirect-manage');
                if (isReloaded) button?.click();
                else if (button) document.body.replaceChildren('Your designs');
            }).observe(document.body, { childList: true });
        )",
                                            {Json(variant.is_binary), Json(variant.is_reloaded)}));
        EXPECT_EQ(result.kind, FailureKind::Unconfirmed) << result.error.toStdString();
        // Exactly one more design shows that the user's click was the only one that published.
        EXPECT_EQ(site_.designs().size(), earlier + 1);
    }
}

TEST_F(WorkerSubmission, IsUnconfirmedIfUserMakesFinalClickDuringCheck) {
    job_.submit_action = u"publish"_s;
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"], "prices": {"US": 25.99}}})");
    switches_.keeps_address = true;
    // The check fails because the page resets the prices.
    constexpr auto RESET_PRICES = R"(
        document.querySelector('.btn-submit').click();
        for (const field of document.querySelectorAll('price-editor input')) field.value = '';
    )";
    // Keeps the dialog in place after the click by disabling its removal and raising it above the
    // page. The disabled button prevents another click, so the dialog's presence doesn't mean that
    // the final click is still to be made.
    constexpr auto KEEP_DIALOG = R"(
        const button = document.querySelector('.btn-submit');
        const dialog = button.closest('.modal');
        dialog.remove = () => {};
        dialog.style.zIndex = 10000;
        button.click();
        button.disabled = true;
        document.body.insertAdjacentHTML('beforeend', '<p role="status">Creating products…</p>');
    )";
    const struct {
        const char* name;
        const char* script;  ///< runs in the page during the check
        std::chrono::seconds creation_time;
    } cases[] = {{"wrong prices", RESET_PRICES, 60s},
                 {"wrong prices online", RESET_PRICES, 0s},
                 {"dialog stays", KEEP_DIALOG, 60s}};
    const auto is_published = [this] {
        return !browser()->driver().find_elements(webdriver::Locator::id(u"redirect-manage"_s)).isEmpty();
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        // With 60 seconds, the publication is still in progress when the check fails. With zero,
        // it has already ended.
        switches_.creation_time = test.creation_time;
        site_.set(switches_);
        const auto publish = [&] {
            browser()->driver().execute_script(QString::fromUtf8(test.script));
            if (test.creation_time == 0s) {  // let the publication end before the check finds the wrong prices
                EXPECT_TRUE(wait_for(is_published));
            }
        };
        // The direct connection runs the click in the thread that emits the signal, so the worker
        // can't continue before it is done. A queued call could come after the check. The handler
        // is set anew for each case because it refers to the current one.
        on_run_start_ = [&](const AutomationWorkerSignals& signal_holder) {
            QObject::connect(&signal_holder, &AutomationWorkerSignals::about_to_submit, &signal_holder, publish,
                             Qt::DirectConnection);
        };
        const qsizetype earlier = site_.designs().size();
        const Result result = run();
        // The failed check alone would suggest that nothing was submitted, but the user's click
        // has already published the design.
        EXPECT_EQ(result.kind, FailureKind::Unconfirmed) << result.error.toStdString();
        EXPECT_EQ(site_.designs().size(), earlier + 1);
    }
}

TEST_F(WorkerSubmission, IgnoresDesignThatRefusalMentions) {
    const QString older =
        site_.add_design({.texts = {{u"en"_s, {.brand = u"Night Cat 😀"_s, .title = u"Cat on the moon"_s}}}});
    const auto run_with_link = [&] {
        site_.set(switches_);
        // Adds a link to the older design at the first click. The run must not take it for the
        // design it has just submitted.
        return run(script_at(u"submission"_s, R"(
            const link = `<p role="alert">You already have <a href="${arguments[0]}">this design</a>.</p>`;
            document.addEventListener('click', () => document.body.insertAdjacentHTML('beforeend', link), { once: true });
        )",
                             {older}));
    };
    switches_.save_status = 409;
    EXPECT_NE(run_with_link().error, QString());
    switches_.save_status = 200;
    // The response has status 200 but speaks of a rejection, and the link must not tip the balance
    // towards success.
    switches_.refusal = R"({"result": "rejected"})";
    EXPECT_EQ(run_with_link().kind, FailureKind::Unconfirmed);
}

TEST_F(WorkerSubmission, WaitsForSlowUpload) {
    job_.settings.default_timeout_sec = 5;
    job_.settings.upload_timeout_sec = 60;
    // The upload takes twice the default timeout, so only the longer upload timeout may limit the
    // wait.
    switches_.upload_delay = 10s;
    site_.set(switches_);
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"]}})");
    EXPECT_EQ(run().error, QString());
    // Stops the test here if there is no design, because first() requires a list that isn't empty.
    ASSERT_EQ(site_.designs().size(), 1);
    // Shows that the run submitted only after the picture had arrived.
    EXPECT_TRUE(site_.designs().first().artwork);
}
