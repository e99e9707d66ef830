/*
 * Runs the worker against a practice marketplace and checks how it reports a sign-in that is
 * refused, stalls, needs the user or succeeds. A test fills in the switches, hands them to the
 * site with set(), adjusts the job and then calls run(), directly or through expect_failure().
 * Events passed to a run call back when it reaches the named stage, which lets a test act as the
 * user or change the site midway. Browser and site outlive a run, so a later run in the same test
 * meets the sign-in state that the earlier one left.
 */
#include "worker_fixture.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::Contains;
using testing::Not;

class WorkerSignIn : public WorkerTest {
protected:
    WorkerSignIn() {
        for (const Field field : FIELDS) job_.listings_data.set_text(DE, field, {});
        job_.settings.default_timeout_sec = 10;
    }

    // Compares only the start of the error, so a message may continue with details that the test
    // leaves open. The checks don't abort the test, and the result stays in result_ for further
    // checks, such as which stages were reached.
    void expect_failure(FailureKind kind, const QString& expected_start, const Events& events = {}) {
        result_ = run(events);
        EXPECT_EQ(result_.kind, kind);
        EXPECT_TRUE(result_.error.startsWith(expected_start)) << result_.error.toStdString();
    }

    // Written only by expect_failure(). A test that calls run() itself has to keep the returned
    // result.
    Result result_;
};

TEST_F(WorkerSignIn, ReportsWhySignInDidNotFinish) {
    const QString code_stage = u"login/mfa"_s;
    switches_.refuse_sign_in = true;
    site_.set(switches_);
    expect_failure(FailureKind::LoginRefused, u"The marketplace did not accept the login."_s);
    // The page after a refusal must not be mistaken for one that asks for a code, because the run
    // would then wait for the user.
    EXPECT_THAT(result_.stages, Not(Contains(code_stage)));

    // Nobody enters a code in this test, so the following runs can end only by giving up.
    job_.settings.upload_timeout_sec = 5;
    switches_.refuse_sign_in = false;
    switches_.continue_shopping_page = false;
    switches_.code_page = true;
    site_.set(switches_);
    expect_failure(FailureKind::SignInUnfinished, u"The marketplace is waiting for a verification code."_s);
    EXPECT_THAT(result_.stages, Contains(code_stage));

    switches_.continue_shopping_page = true;
    // The code page remains switched on, but without this field the general message is expected
    // instead of the one about a verification code.
    switches_.missing = {u"#auth-mfa-otpcode"_s};
    site_.set(switches_);
    expect_failure(FailureKind::SignInUnfinished, u"The sign-in did not finish."_s);
}

TEST_F(WorkerSignIn, WaitsForUserIfPictureMustBeRead) {
    switches_.continue_shopping_page = false;
    switches_.asks_for_characters = true;
    site_.set(switches_);
    const auto sign_in = [this](auto&) {
        webdriver::Session& browser = this->browser()->driver();
        // The password is sent without a line break. Only the characters end with one, so the form
        // is submitted once both fields are filled.
        browser.find_element(webdriver::Locator::name(u"password"_s)).send_keys(PracticeSite::PASSWORD);
        browser.find_element(webdriver::Locator::name(u"characters"_s)).send_keys(u"7xk\n"_s);
    };
    EXPECT_EQ(run({{u"login/mfa"_s, sign_in}}).error, QString());

    // Brings the sign-in back for a second run. This one gets no event that fills in the
    // characters, so it has to report what it was waiting for.
    site_.sign_everyone_out();
    job_.settings.upload_timeout_sec = 5;
    expect_failure(FailureKind::SignInUnfinished, u"The marketplace asks for more than the password"_s);
}

TEST_F(WorkerSignIn, RecognizesRefusalDespiteOtherFields) {
    switches_.refuse_sign_in = true;
    site_.set(switches_);
    // Surrounds the password field with inputs that could pass for another sign-in step. The
    // observer also fires for the script's own insertions, so the check for the "remember" field
    // keeps it from adding them endlessly. The form may not exist yet when the observer first
    // fires.
    browser()->driver().add_preload_script(
        uR"(
        const addFields = () => {
            const form = document.querySelector('form');
            if (!form || form.elements.remember) return;
            form.insertAdjacentHTML('afterbegin', `
                <input name="email" value="seller@example.com"> <input type="text" autocomplete="username">
                <input type="checkbox" name="remember"> <input type="text" name="hidden-text" hidden>`);
            form.insertAdjacentHTML('beforebegin', '<input name="search">');
        };
        if (location.pathname === '/signin/password')
            new MutationObserver(addFields).observe(document, { childList: true, subtree: true });
    )"_s);
    expect_failure(FailureKind::LoginRefused, u"The marketplace did not accept the login."_s);
    EXPECT_THAT(result_.stages, Not(Contains(u"login/mfa"_s)));
}

TEST_F(WorkerSignIn, EntersNothingOnForeignPages) {
    const QString foreign_page =
        u"The sign-in page does not belong to the marketplace. Nothing was typed. Check the "
        "browser window, then press Resume Automation."_s;
    switches_.foreign_sign_in = true;
    site_.set(switches_);
    expect_failure(FailureKind::SignInUnfinished, foreign_page);
    EXPECT_EQ(site_.phished_texts(), QStringList());

    switches_.foreign_sign_in = false;
    site_.set(switches_);
    // Leads to the same server under another host name. The page looks genuine, so only its
    // address can give it away.
    const QString other_host = site_.address(u"/signin"_s).replace(u"localhost"_s, u"127.0.0.1"_s);
    // The page is swapped after the run has announced the email stage, so a check of the address
    // made before that stage would not be enough.
    expect_failure(FailureKind::SignInUnfinished, foreign_page,
                   {{u"login/email"_s, [&](auto&) { browser()->driver().open(other_host); }}});
    // The foreign page is still open after the run, so its first input shows whether anything was
    // typed.
    EXPECT_EQ(browser()->driver().execute_script(u"return document.querySelector('input').value"_s), Json(""));
}

TEST_F(WorkerSignIn, RecognizesAccountIfUserFinishesSignIn) {
    job_.settings.upload_timeout_sec = 5;
    switches_.continue_shopping_page = false;
    switches_.code_page = true;
    site_.set(switches_);
    expect_failure(FailureKind::SignInUnfinished, u"The marketplace is waiting for a verification code."_s);
    // Plays the user who finishes the sign-in after the run has given up. The line break submits
    // the code.
    browser()->driver().find_element(webdriver::Locator::name(u"code"_s)).send_keys(u"123\n"_s);
    // Until the sign-in page has opened the next one, it would do that even if the run already opens the design page.
    ASSERT_TRUE(wait_for([this] { return browser()->driver().current_url() == site_.address(u"/"_s); }));

    // Only the job changes. The browser is still signed in with the previous account, which the
    // next run has to notice.
    job_.amazon_email = u"other@example.com"_s;
    expect_failure(FailureKind::WrongAccount, u"The browser is signed in with another account."_s);
}

TEST_F(WorkerSignIn, LeavesTimeForCodeAfterPause) {
    job_.settings.upload_timeout_sec = 5;
    switches_.continue_shopping_page = false;
    switches_.code_page = true;
    site_.set(switches_);
    const auto enter_code = [this] {
        browser()->driver().find_element(webdriver::Locator::name(u"code"_s)).send_keys(u"123\n"_s);
    };
    // Declared outside the event because a std::jthread joins when it is destroyed. As a local
    // variable of the callback, it would block there until the pause is over.
    std::jthread user;
    // The pause of six seconds exceeds the upload timeout of five, so paused time must not count
    // as waiting time. Only the event at login/completed cancels the run, so this failure proves
    // that the sign-in succeeded.
    expect_failure(FailureKind::Cancelled, u"Automation was cancelled by the user."_s,
                   {{u"login/mfa"_s, [&](auto&) { user = pause_for(6s, enter_code); }},
                    {u"login/completed"_s, [](const auto& worker) { worker->cancel(); }}});
}

TEST_F(WorkerSignIn, WaitsWhileSiteChecksPassword) {
    job_.settings.default_timeout_sec = 5;
    switches_.asks_for_email = false;
    site_.set(switches_);
    // Holds back the page's requests for eight seconds, longer than the default timeout of five.
    // Meanwhile, the password has been submitted but no request is under way yet.
    const Result result = run(script_at(u"login/password"_s, R"(
        const { send } = XMLHttpRequest.prototype;
        XMLHttpRequest.prototype.send = function (...body) {
            setTimeout(() => send.apply(this, body), 8000);
        };
    )"));
    EXPECT_EQ(result.error, QString());
}

TEST_F(WorkerSignIn, PassesIntermediatePageThatLoadsSlowly) {
    switches_.asks_for_email = false;
    site_.set(switches_);
    const auto set_delay = [this](std::chrono::seconds delay) {
        // Captures the delay by value, since set_delay() has returned long before the event fires.
        return [this, delay](auto&) {
            switches_.load_delay = delay;
            site_.set(switches_);
        };
    };
    // Pages take seven seconds to load once the password stage is reached, and load normally again
    // from login/mfa on.
    const Result result = run({{u"login/password"_s, set_delay(7s)}, {u"login/mfa"_s, set_delay(0s)}});
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(result.stages.count(u"login/mfa"_s), 1);
}

TEST_F(WorkerSignIn, RecognizesSignInOnlyByDesignPage) {
    switches_.decoys = true;
    switches_.missing = {u"header a.create"_s};
    switches_.continue_shopping_page = false;
    site_.set(switches_);
    // The second attempt starts signed in. If the run misjudged that, the site would record a
    // second sign-in below.
    for (int attempt = 0; attempt < 2; ++attempt) EXPECT_EQ(run().error, QString());
    EXPECT_EQ(site_.sign_ins(), QStringList{PracticeSite::EMAIL});
}

TEST_F(WorkerSignIn, ReportsWrongAccountAndSignOut) {
    switches_.asks_for_email = false;
    switches_.continue_shopping_page = false;
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(site_.sign_ins(), QStringList{PracticeSite::EMAIL});

    job_.amazon_email = u"other@example.com"_s;
    expect_failure(FailureKind::WrongAccount, u"The browser is signed in with another account."_s);

    // The case of the address must not matter. Otherwise, the next run would report a wrong
    // account instead of the sign-out.
    job_.amazon_email = QString(PracticeSite::EMAIL).toUpper();
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US"]}})");
    const Result signed_out = run({{u"product_details"_s, [this](auto&) {
                                        site_.sign_everyone_out();
                                        // The page that is already loaded doesn't change when the
                                        // site ends the session, so the reload brings the sign-out
                                        // to light.
                                        browser()->driver().execute_script(u"location.reload()"_s);
                                    }}});
    EXPECT_EQ(signed_out.kind, FailureKind::SignedOut);
    EXPECT_EQ(signed_out.error, u"You were signed out of the marketplace. Run the listing again."_s);
    // Only the first run created a design. Those with the wrong account and the lost session must
    // leave none.
    EXPECT_EQ(site_.designs().size(), 1);
}
