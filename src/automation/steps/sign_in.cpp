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
    u"The marketplace waits for a verification code. Type it in the browser window, then press Resume Automation."_s;
const QString FOREIGN_PAGE = u"The sign-in page does not belong to the marketplace. Nothing was typed."_s;
const QString SIGNED_OUT = u"The marketplace has signed the browser out."_s;

const Locator EMAIL_FIELD = Locator::id(u"ap_email"_s);
const Locator PASSWORD_FIELD = Locator::id(u"ap_password"_s);
const Locator CODE_FIELD = Locator::id(u"auth-mfa-otpcode"_s);
const Locator CONTINUE_BUTTON = Locator::css(u"button[alt='Continue shopping']"_s);

/// The part of the marketplace that a page belongs to: all sign-in pages have theirs.
QString part_of(const QString& address) {
    const QUrl url(address);
    return url.authority() + url.path().section(u'/', 0, 1);
}

/// Also none while one page gives way to the next.
std::optional<Element> find_visible(RunContext& run, const Locator& locator) {
    try {
        return visible(run.browser(), locator);
    } catch (const webdriver::WebDriverError& error) {
        if (!run.is_not_yet(error)) throw;
        return std::nullopt;
    }
}

/// Types into a sign-in field of the marketplace, and of nobody else.
Element enter(RunContext& run, const Locator& locator, const QString& name, const QString& text) {
    return *run.wait_for(name, [&] {
        // In this order: a field that was there before the address was read is on that page or on none.
        const std::optional<Element> field = visible(run.browser(), locator);
        if (!field) return field;
        if (!endpoints::is_marketplace(run.browser().current_url()))
            throw RunFailedError(FOREIGN_PAGE, FailureKind::NotLetIn);
        // From now on the browser may get in, also when this run does not see it.
        browser_account::remember(run.job.amazon_email);
        field->clear();  // typing would add to what the browser has filled in
        field->send_keys(text);
        return field;
    });
}

/// The way through the sign-in pages.
class SignIn {
public:
    explicit SignIn(RunContext& run) : run_(run) {}

    void enter_email();
    void enter_password();
    void pass_continue_shopping_page();
    void wait_until_over();

private:
    using Clock = std::chrono::steady_clock;

    bool is_password_asked_again();
    bool is_over();
    void end_if_refused();
    void click_continue_shopping();
    void show_code_page();

    RunContext& run_;
    std::optional<Element> password_field_;
    Clock::time_point entered_;
    bool is_code_page_shown_ = false;
    bool has_continued_ = false;
    QString part_;  ///< of the marketplace, where the password was entered
};

/// A site that remembers the address asks only for the password.
void SignIn::enter_email() {
    run_.log.emit_progress(20, u"Entering email..."_s, {{"step", "login"}, {"stage", "email"}});
    run_.wait_for(u"The sign-in page"_s,
                  [this] { return find_visible(run_, EMAIL_FIELD) || find_visible(run_, PASSWORD_FIELD); });
    if (!find_visible(run_, EMAIL_FIELD)) return;
    enter(run_, EMAIL_FIELD, u"The email field of the sign-in page"_s, run_.job.amazon_email);
    run_.click(Locator::id(u"continue"_s), u"The sign-in page's 'Continue' button"_s);
}

void SignIn::enter_password() {
    run_.log.emit_progress(35, u"Entering password..."_s, {{"step", "login"}, {"stage", "password"}});
    password_field_ = enter(run_, PASSWORD_FIELD, u"The password field of the sign-in page"_s, run_.job.password);
    part_ = part_of(run_.browser().current_url());
    run_.click(Locator::id(u"signInSubmit"_s), u"The 'Sign in' button"_s);
    entered_ = Clock::now();
}

/// On a new page, or for so long on the old one that it can't be on its way out any more.
bool SignIn::is_password_asked_again() {
    const std::optional<Element> field = find_visible(run_, PASSWORD_FIELD);
    return field && (field->to_json() != password_field_->to_json() ||
                     Clock::now() - entered_ > std::chrono::seconds(run_.job.settings.default_timeout_sec));
}

/// Other pages may follow the password's. A link or a field that some page has tells nothing.
bool SignIn::is_over() { return part_of(run_.browser().current_url()) != part_ && !steps::is_sign_in_page(run_); }

/// Clicks away the page that sometimes follows. The wait for it ends as soon as another one is there.
void SignIn::pass_continue_shopping_page() {
    constexpr int LIMIT_SECONDS = 5;
    run_.attempt_quietly(u"Could not look for the 'Continue shopping' page"_s, [&] {
        const auto look = [&] {
            return find_visible(run_, CONTINUE_BUTTON) || find_visible(run_, CODE_FIELD) || is_password_asked_again() ||
                   is_over();
        };
        run_.wait_for(u"The 'Continue shopping' page"_s, look, LIMIT_SECONDS);
        click_continue_shopping();
        if (!has_continued_) console::print(u"[DEBUG] 'Continue shopping' page not found, proceeding as normal."_s);
    });
}

/// Only once: the page may stay for a moment.
void SignIn::click_continue_shopping() {
    if (has_continued_) return;
    const std::optional<Element> button = find_visible(run_, CONTINUE_BUTTON);
    if (!button) return;
    run_.log.log(u"PROCESS"_s, u"Intermediate 'Continue shopping' page detected"_s,
                 {{"url", json::from_text(run_.browser().current_url())}});
    run_.scroll_to(*button);
    run_.sleep(0.5);
    button->click();
    has_continued_ = true;
}

void SignIn::end_if_refused() {
    if (is_password_asked_again()) throw RunFailedError(LOGIN_REFUSED, FailureKind::LoginRefused);
}

/// The browser may be hidden behind the program, and nobody would see what it waits for.
void SignIn::show_code_page() {
    if (is_code_page_shown_ || !keyboard::rests_for(1s) || !find_visible(run_, CODE_FIELD)) return;
    is_code_page_shown_ = true;
    run_.attempt_quietly(u"The browser could not be brought to the front"_s, [this] {
        webdriver::Session& browser = run_.browser();
        browser.switch_to_window(json::to_text(browser.command("GET", u"/window"_s)));
    });
}

/// The user may have to type a code meanwhile.
void SignIn::wait_until_over() {
    const auto look = [this] {
        end_if_refused();
        click_continue_shopping();  // on a slow site, its page comes only now
        show_code_page();
        return is_over();
    };
    end_if_refused();
    run_.log.emit_progress(40, u"CHECK YOUR EMAIL for a verification code."_s, {{"step", "login"}, {"stage", "mfa"}});
    run_.wait_for(u"The end of the sign-in"_s, look, run_.job.settings.upload_timeout_sec);
}

void end_if_offline(RunContext& run) {
    constexpr auto IS_OFFLINE = "return !navigator.onLine || location.protocol === 'chrome-error:';";
    if (run.browser().read_with_script(QString::fromLatin1(IS_OFFLINE)) == Json(true)) throw OfflineError();
}

/// Any other page may only offer something, such as to keep a phone number, to somebody who is signed in already.
bool asks_who_it_is(RunContext& run) {
    const Locator fields = Locator::css(
        u"#ap_email, #ap_password, #auth-mfa-otpcode, input[type='email'], input[type='password'], "
        "input[autocomplete='one-time-code'], input[name='code'], input[name*='otp' i]"_s);
    return find_visible(run, fields).has_value();
}

/// Why a sign-in did not end, as far as the page tells.
RunFailedError explain_endless_sign_in(RunContext& run) {
    end_if_offline(run);
    if (find_visible(run, CODE_FIELD)) return RunFailedError(CODE_AWAITED, FailureKind::NotLetIn);
    if (find_visible(run, EMAIL_FIELD) || find_visible(run, PASSWORD_FIELD))
        return RunFailedError(LOGIN_REFUSED, FailureKind::LoginRefused);
    return RunFailedError(steps::NOT_LET_IN, FailureKind::NotLetIn);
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
        pages.wait_until_over();
        return true;
    } catch (const webdriver::WaitTimeout&) {
        if (asks_who_it_is(run)) throw explain_endless_sign_in(run);
        end_if_offline(run);
        return false;
    }
}

void end_if_shut_out(RunContext& run) {
    end_if_offline(run);
    if (is_sign_in_page(run)) throw RunFailedError(SIGNED_OUT, FailureKind::SignedOut);
}

}  // namespace steps
