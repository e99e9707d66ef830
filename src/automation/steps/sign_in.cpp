#include "automation/steps/sign_in.h"

#include "automation/browser/browser_account.h"
#include "automation/run/run_context.h"
#include "foundation/console.h"
#include "foundation/endpoints.h"
#include "foundation/keyboard.h"
#include "webdriver/error.h"

#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using webdriver::Element;
using webdriver::Locator;

namespace {

const QString LOGIN_REFUSED =
    u"The marketplace did not accept the login. Check the email and password under Settings > Marketplace > Amazon Account Autologin, then press Resume Automation."_s;
const QString CODE_AWAITED =
    u"The marketplace is waiting for a verification code. Enter it in the browser window, then press Resume Automation."_s;
const QString MORE_THAN_PASSWORD =
    u"The marketplace asks for more than the password, such as the characters in a picture. Use the browser window to sign in, then press Resume Automation."_s;
const QString FOREIGN_PAGE =
    u"The sign-in page does not belong to the marketplace. Nothing was typed. Check the browser window, then press Resume Automation."_s;
const QString SIGNED_OUT = u"You were signed out of the marketplace."_s;

const Locator EMAIL_FIELD = Locator::id(u"ap_email"_s);
const Locator PASSWORD_FIELD = Locator::id(u"ap_password"_s);
const Locator CODE_FIELD = Locator::id(u"auth-mfa-otpcode"_s);
const Locator CONTINUE_BUTTON = Locator::css(u"button[alt='Continue shopping']"_s);

/// Returns the host and the first part of the path, which are usually the same on all sign-in pages.
QString site_section(const QString& address) {
    const QUrl url(address);
    return url.authority() + url.path().section(u'/', 0, 1);
}

/// Returns a visible element that matches `locator`; nullopt if there is none or the page is changing.
std::optional<Element> find_if_stable(RunContext& run, const Locator& locator) {
    try {
        return visible(run.browser(), locator);
    } catch (const webdriver::WebDriverError& error) {
        if (!run.is_retryable(error)) throw;
        return std::nullopt;
    }
}

/// Returns whether the form of an email or password field has another text field that only the user can fill in, such
/// as one for the characters in a picture.
bool has_field_for_user(RunContext& run, const Element& field) {
    constexpr auto HAS_FIELD = R"(
        const isText = field => field.matches('input[type="text"], input:not([type])') && field.checkVisibility();
        const isName = ({ id, name, autocomplete }) => /mail|user/i.test(`${id} ${name} ${autocomplete}`);
        return [...(arguments[0].form?.elements ?? [])].some(field => isText(field) && !isName(field));
    )";
    return run.browser().execute_idempotent_script(QString::fromLatin1(HAS_FIELD), {field}) == Json(true);
}

/// Enters text into a sign-in field. Throws RunFailedError if the page doesn't belong to the marketplace.
Element enter(RunContext& run, const Locator& locator, const QString& name, const QString& text) {
    return *run.wait_for(name, [&] {
        // Find the field before reading the address: if the browser opens another page in between, the field becomes
        // invalid, and nothing is typed into the other page.
        const std::optional<Element> field = visible(run.browser(), locator);
        if (!field) return field;
        if (!endpoints::is_marketplace(run.browser().current_url()))
            throw RunFailedError(FOREIGN_PAGE, FailureKind::SignInUnfinished);
        // Remember the account now, since the sign-in may succeed even if the run fails before confirming it.
        browser_account::remember(run.job.amazon_email);
        field->clear();  // typing would append to text that the browser has filled in
        field->send_keys(text);
        return field;
    });
}

/// Helper that goes through the marketplace's sign-in pages.
class SignIn {
public:
    explicit SignIn(RunContext& run) : run_(run) {}

    void enter_email();
    void enter_password();
    void pass_continue_shopping_page();
    void wait_until_finished();

private:
    /// Input that the site requires after the password was submitted.
    enum class Demand { Nothing, Password, UserInput };

    Demand demand();
    bool is_finished();
    void throw_if_refused();
    void click_continue_shopping();
    void show_page_to_user();

    RunContext& run_;
    std::optional<Element> password_field_;
    bool was_page_shown_ = false;
    bool has_continued_ = false;
    QString site_section_;  ///< site_section() of the page on which the password was entered
};

/// Enters the email address, unless the site asks only for the password.
void SignIn::enter_email() {
    run_.log.emit_progress(20, u"Entering email..."_s, {{"step", "login"}, {"stage", "email"}});
    run_.wait_for(u"The sign-in page"_s,
                  [this] { return find_if_stable(run_, EMAIL_FIELD) || find_if_stable(run_, PASSWORD_FIELD); });
    if (!find_if_stable(run_, EMAIL_FIELD)) return;
    enter(run_, EMAIL_FIELD, u"The email field of the sign-in page"_s, run_.job.amazon_email);
    run_.click(Locator::id(u"continue"_s), u"The sign-in page's 'Continue' button"_s);
}

void SignIn::enter_password() {
    run_.log.emit_progress(35, u"Entering password..."_s, {{"step", "login"}, {"stage", "password"}});
    password_field_ = enter(run_, PASSWORD_FIELD, u"The password field of the sign-in page"_s, run_.job.password);
    site_section_ = site_section(run_.browser().current_url());
    run_.click(Locator::id(u"signInSubmit"_s), u"The 'Sign in' button"_s);
}

/// Returns which input the site requires now. Ignores the old password field, unless its form asks for something else,
/// too: a slow site may show it for a long time while it checks the password.
SignIn::Demand SignIn::demand() {
    if (find_if_stable(run_, CODE_FIELD)) return Demand::UserInput;
    const std::optional<Element> field = find_if_stable(run_, PASSWORD_FIELD);
    if (!field) return Demand::Nothing;
    try {
        if (has_field_for_user(run_, *field)) return Demand::UserInput;
        return field->to_json() == password_field_->to_json() ? Demand::Nothing : Demand::Password;
    } catch (const webdriver::WebDriverError& error) {
        if (!run_.is_retryable(error)) throw;
        return Demand::Nothing;  // the page is changing
    }
}

/// Returns whether the browser has left the sign-in pages. is_sign_in_page() doesn't recognize all of them, so
/// site_section() must have changed as well.
bool SignIn::is_finished() {
    return site_section(run_.browser().current_url()) != site_section_ && !steps::is_sign_in_page(run_);
}

/// Clicks through the 'Continue shopping' page, which sometimes follows the password page. Stops waiting for it once
/// the site asks for something else, or the sign-in has finished.
void SignIn::pass_continue_shopping_page() {
    constexpr int WAIT_TIMEOUT = 5;
    run_.attempt_quietly(u"Could not look for the 'Continue shopping' page"_s, [&] {
        const auto check_page = [&] {
            return find_if_stable(run_, CONTINUE_BUTTON) || demand() != Demand::Nothing || is_finished();
        };
        try {
            run_.wait_for(u"The 'Continue shopping' page"_s, check_page, WAIT_TIMEOUT);
        } catch (const webdriver::WaitTimeout&) {
            // The site is slow. wait_until_finished() passes the page if it appears later.
        }
        click_continue_shopping();
        if (!has_continued_) console::print(u"[DEBUG] 'Continue shopping' page not found, proceeding as normal."_s);
    });
}

/// Clicks 'Continue shopping', but not again after a successful click: the page may stay visible for a moment.
void SignIn::click_continue_shopping() {
    if (has_continued_) return;
    const std::optional<Element> button = find_if_stable(run_, CONTINUE_BUTTON);
    if (!button) return;
    run_.log.log(u"PROCESS"_s, u"Intermediate 'Continue shopping' page detected"_s,
                 {{"url", json::from_text(run_.browser().current_url())}});
    run_.scroll_to(*button);
    run_.sleep(0.5);
    button->click();
    has_continued_ = true;
}

void SignIn::throw_if_refused() {
    if (demand() == Demand::Password) throw RunFailedError(LOGIN_REFUSED, FailureKind::LoginRefused);
}

/// Brings the browser to the front, once, if the site asks for a verification code or something else that only the user
/// can enter. Does nothing while the user is typing in the program, so that no keystroke ends up in the browser.
void SignIn::show_page_to_user() {
    if (was_page_shown_ || !keyboard::is_idle_for(1s) || demand() != Demand::UserInput) return;
    was_page_shown_ = true;
    run_.attempt_quietly(u"The browser could not be brought to the front"_s, [this] {
        webdriver::Session& browser = run_.browser();
        browser.switch_to_window(json::to_text(browser.command("GET", u"/window"_s)));
    });
}

/// Waits until the sign-in has finished. The user may have to enter a verification code.
void SignIn::wait_until_finished() {
    const auto check_page = [this] {
        throw_if_refused();
        click_continue_shopping();  // on a slow site, the 'Continue shopping' page may appear only now
        show_page_to_user();
        return is_finished();
    };
    throw_if_refused();
    run_.log.emit_progress(40, u"CHECK YOUR EMAIL for a verification code."_s, {{"step", "login"}, {"stage", "mfa"}});
    run_.wait_for(u"The end of the sign-in"_s, check_page, run_.job.settings.upload_timeout_sec);
}

void throw_if_offline(RunContext& run) {
    constexpr auto IS_OFFLINE = "return !navigator.onLine || location.protocol === 'chrome-error:';";
    if (run.browser().execute_idempotent_script(QString::fromLatin1(IS_OFFLINE)) == Json(true)) throw OfflineError();
}

/// Returns whether the page asks for an email address, password or code. If it doesn't, the user may be signed in even
/// if the marketplace hasn't appeared yet: some sites show another page first, for example to offer to save a phone
/// number.
bool requires_sign_in(RunContext& run) {
    const Locator fields = Locator::css(
        u"#ap_email, #ap_password, #auth-mfa-otpcode, input[type='email'], input[type='password'], "
        "input[autocomplete='one-time-code'], input[name='code'], input[name*='otp' i]"_s);
    return find_if_stable(run, fields).has_value();
}

RunFailedError unfinished_sign_in_error(RunContext& run) {
    throw_if_offline(run);
    if (find_if_stable(run, CODE_FIELD)) return RunFailedError(CODE_AWAITED, FailureKind::SignInUnfinished);
    for (const Locator& locator : {EMAIL_FIELD, PASSWORD_FIELD}) {
        const std::optional<Element> field = find_if_stable(run, locator);
        if (!field) continue;
        if (has_field_for_user(run, *field)) return RunFailedError(MORE_THAN_PASSWORD, FailureKind::SignInUnfinished);
        return RunFailedError(LOGIN_REFUSED, FailureKind::LoginRefused);
    }
    return RunFailedError(steps::SIGN_IN_UNFINISHED, FailureKind::SignInUnfinished);
}

}  // namespace

namespace steps {

bool is_sign_in_page(RunContext& run) {
    const Locator parts = Locator::css(u"#ap_email, #ap_password, #auth-mfa-otpcode, #authportal-main-section"_s);
    return !run.browser().find_elements(parts).isEmpty();
}

bool sign_in(RunContext& run) {
    console::print(u"[DEBUG] Login prompt detected. Starting login process..."_s);
    try {
        SignIn pages(run);
        pages.enter_email();
        pages.enter_password();
        pages.pass_continue_shopping_page();
        pages.wait_until_finished();
        return true;
    } catch (const webdriver::WaitTimeout&) {
        if (requires_sign_in(run)) throw unfinished_sign_in_error(run);
        throw_if_offline(run);
        return false;
    }
}

void throw_if_signed_out(RunContext& run, const QString& advice) {
    throw_if_offline(run);
    if (is_sign_in_page(run)) throw RunFailedError(SIGNED_OUT + advice, FailureKind::SignedOut);
}

}  // namespace steps
