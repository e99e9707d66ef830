#include "automation/steps/sign_in.h"

#include "automation/run_context.h"
#include "foundation/console.h"
#include "webdriver/error.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace {

const QString LOGIN_REFUSED =
    u"The marketplace did not accept the login. Check the email and password under Settings > Marketplace > Amazon Account Autologin, then try again."_s;

const Locator PASSWORD_FIELD = Locator::id(u"ap_password"_s);

bool locators_present(RunContext& run, const QList<Locator>& locators) {
    return std::ranges::any_of(locators, [&run](const Locator& locator) {
        try {
            return !run.browser().find_elements(locator).isEmpty();
        } catch (const webdriver::WebDriverError& error) {
            run.notice(error);
            return false;
        }
    });
}

bool is_login_prompt_visible(RunContext& run) {
    static const QList<Locator> LOGIN_PROMPT_LOCATORS{Locator::id(u"ap_email"_s), PASSWORD_FIELD,
                                                      Locator::name(u"email"_s), Locator::id(u"auth-mfa-otpcode"_s),
                                                      Locator::id(u"authportal-main-section"_s)};
    return locators_present(run, LOGIN_PROMPT_LOCATORS);
}

bool is_edit_workspace_visible(RunContext& run) {
    static const QList<Locator> EDIT_WORKSPACE_LOCATORS{
        Locator::css(u"input[type='file']"_s), Locator::css(u"#select-marketplace-button-original"_s),
        Locator::css(u"div.design-details"_s), Locator::css(u"div#app"_s)};
    return locators_present(run, EDIT_WORKSPACE_LOCATORS);
}

/// The browser may have filled the field already; typing would add to it.
void type_into_empty(const webdriver::Element& field, const QString& text) {
    field.clear();
    field.send_keys(text);
}

}  // namespace

namespace steps {

bool needs_sign_in(RunContext& run) {
    run.log.debug_edit(u"Detecting whether login prompt or editor workspace is visible..."_s);
    try {
        run.wait_for(u"The sign-in page or the design page"_s,
                     [&run] { return is_login_prompt_visible(run) || is_edit_workspace_visible(run); });
    } catch (const webdriver::WaitTimeout&) {
        run.log.debug_edit(
            u"Detection window elapsed without explicit login/editor markers; assuming existing session."_s);
        return false;
    }
    if (!is_login_prompt_visible(run)) {
        run.log.debug_edit(u"Editor workspace markers detected; session appears active."_s);
        return false;
    }
    run.log.debug_edit(u"Login prompt detected after navigation."_s);
    run.sleep(std::max(run.job.settings.login_wait_sec, run.job.settings.safety_sleep_seconds()));
    return true;
}

void sign_in(RunContext& run) {
    console::print(u"[DEBUG] Login prompt detected. Starting login process..."_s);
    run.log.emit_progress(20, u"Entering email..."_s, {{"step", "login"}, {"stage", "email"}});
    type_into_empty(run.wait_visible(Locator::id(u"ap_email"_s), u"The e-mail field of the sign-in page"_s),
                    run.job.amazon_email);
    run.click(run.browser().find_element(Locator::id(u"continue"_s)));

    run.log.emit_progress(35, u"Entering password..."_s, {{"step", "login"}, {"stage", "password"}});
    type_into_empty(run.wait_visible(PASSWORD_FIELD, u"The password field of the sign-in page"_s), run.job.password);
    run.click(run.browser().find_element(Locator::id(u"signInSubmit"_s)));

    handle_continue_shopping_page(run);

    run.log.emit_progress(40, u"CHECK YOUR EMAIL for a verification code."_s, {{"step", "login"}, {"stage", "mfa"}});
    try {
        run.wait_clickable(Locator::xpath(u"//a[normalize-space()='Create']"_s),
                           u"The marketplace did not let the browser in: the signed-in page"_s,
                           run.job.settings.upload_timeout_sec);
    } catch (const webdriver::WaitTimeout&) {
        if (!locators_present(run, {PASSWORD_FIELD})) throw;
        throw RunFailedError(LOGIN_REFUSED, FailureKind::LoginRefused);
    }
}

void handle_continue_shopping_page(RunContext& run) {
    constexpr int LIMIT_SECONDS = 5;
    try {
        const webdriver::Element button = run.wait_clickable(Locator::css(u"button[alt='Continue shopping']"_s),
                                                             u"The 'Continue shopping' page"_s, LIMIT_SECONDS);
        Json url;
        try {
            url = json::from_text(run.browser().current_url());
        } catch (const webdriver::WebDriverError&) {
            // The entry is written without the address.
        }
        run.log.log(u"PROCESS"_s, u"Intermediate 'Continue shopping' page detected"_s, {{"url", url}});
        run.scroll_to(button);
        run.sleep(0.5);
        button.click();
    } catch (const webdriver::WaitTimeout&) {
        console::print(u"[DEBUG] 'Continue shopping' page not found, proceeding as normal."_s);
    } catch (const std::exception& error) {
        run.notice(error);
        if (!run.is_cancelled())
            console::print(u"[DEBUG] An error occurred while handling 'Continue shopping' page: "_s +
                           QString::fromUtf8(error.what()));
    }
}

}  // namespace steps
