#include "automation/steps/navigation.h"

#include "automation/browser/browser_account.h"
#include "automation/run/run_context.h"
#include "automation/steps/open_design.h"
#include "automation/steps/sign_in.h"
#include "automation/steps/submission.h"
#include "foundation/console.h"
#include "foundation/endpoints.h"
#include "webdriver/error.h"

#include <QFileInfo>
#include <QUrl>

#include <algorithm>

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace {

const QString ANOTHER_ACCOUNT =
    u"The browser is signed in with another account. Use 'Clear Browser Data & Log Out' in Settings first."_s;

const QString CONNECTION_LOST = u"The connection to the marketplace broke while the listing was entered."_s;
const QString PAGE_LOST =
    u"The marketplace's page was loaded again or left while the listing was entered. Nothing was submitted."_s;
const QString ANOTHER_DESIGN = u"The marketplace shows another design than the listing's own. Nothing was submitted."_s;

/// The part of an address that says which design its page is about.
QString named_design(const QString& address) {
    const QString path = QUrl(address).path();
    return path.startsWith(u"/designs/") ? path.section(u'/', 2, 2).toLower() : QString();
}

/// The login would be typed into whatever page opens, so only the marketplace's own address will do.
void require_marketplace_address(const QString& edit_url) {
    const QString host = edit_url.section(u"//"_s, 1).section(u'/', 0, 0).toLower();
    if (host != endpoints::base_host()) throw RunFailedError(u"The edit address does not belong to the marketplace."_s);
}

void trace_location(RunContext& run) {
    try {
        run.log.debug_edit(u"Browser location after navigation: "_s + run.browser().current_url());
    } catch (const webdriver::WebDriverError& error) {
        run.log.debug_edit(u"Could not read browser URL after navigation: "_s + QString::fromUtf8(error.what()));
    }
}

/// A marketplace may let nobody change a design, as long as it reviews it. It says why, and has all fields off.
void require_unlocked(RunContext& run) {
    constexpr auto IS_LOCKED = R"(
        const fields = [...document.querySelectorAll('[formcontrolname]')];
        const dialog = document.querySelector('#select-marketplace-button-original');
        return Boolean(dialog?.disabled) && fields.some(field => field.value) &&
            fields.every(field => field.disabled || field.readOnly);
    )";
    if (run.browser().read_with_script(QString::fromLatin1(IS_LOCKED)) != Json(true)) return;
    const QString said = steps::page_messages(run).join(u' ');
    throw RunFailedError(u"The marketplace lets nobody change this design now."_s +
                         (said.isEmpty() ? QString() : u" It says: "_s + said));
}

}  // namespace

namespace steps {

void DesignPage::open() {
    const bool edits = run_.job.is_edit_mode();
    if (edits) require_marketplace_address(run_.job.design.edit_url);
    const QString target = edits ? run_.job.design.edit_url : endpoints::marketplace() + u"/designs/new"_s;
    const QString page = edits ? u"the edit page"_s : u"the create page"_s;

    run_.check_cancelled();
    run_.log.emit_progress(
        10, u"Navigating to %1..."_s.arg(page),
        {{"step", "navigation"}, {"mode", edits ? "edit" : "create"}, {"target_url", json::from_text(target)}});
    run_.log.debug_edit(u"Requesting target URL: "_s + target);
    const ShownPage shown = open_design(run_, target);
    trace_location(run_);

    run_.check_cancelled();
    if (shown == ShownPage::SignIn) {
        run_.log.debug_edit(u"Login prompt detected after navigation."_s);
        run_.sleep(std::max(run_.job.settings.login_wait_sec, run_.job.settings.safety_sleep_seconds()));
        const bool is_over = sign_in(run_);
        run_.log.emit_progress(50, u"Login successful. Navigating to %1..."_s.arg(page),
                               {{"step", "login"}, {"stage", "completed"}});
        const bool is_let_in = is_over ? open_design(run_, target) == ShownPage::Design : opens_design(run_, target);
        if (!is_let_in) throw RunFailedError(NOT_LET_IN, FailureKind::NotLetIn);
        run_.log.debug_edit(u"Completed login/MFA flow and reloaded target edit page."_s);
    } else {
        if (browser_account::is_another(run_.job.amazon_email))
            throw RunFailedError(ANOTHER_ACCOUNT, FailureKind::AnotherAccount);
        run_.log.debug_edit(u"Editor workspace markers detected; session appears active."_s);
        console::print(u"[DEBUG] Login is active."_s);
        run_.log.emit_progress(50, u"Login confirmed."_s, {{"step", "login"}, {"stage", "reused_session"}});
        run_.log.debug_edit(u"Session already authenticated; continuing without relogin."_s);
    }
    RequestWatch::forget_left_pages(run_);
    requests_.emplace(run_);
    // What doesn't come from now on may have one reason for all.
    run_.explain_timeouts([this] { explain_failure(); });
}

void DesignPage::explain_failure() const {
    if (is_let_go_) return;
    end_if_shut_out(run_);
    require_same();
    // A failed request makes the listing begin anew, but not on the last page: some marketplaces always have one that
    // fails, and nothing is missing for it.
    if (requests_ && !is_last_) require_connection();
    if (run_.job.is_edit_mode()) require_unlocked(run_);
}

DesignPage::~DesignPage() { run_.explain_timeouts({}); }

void DesignPage::let_go() {
    is_let_go_ = true;
    run_.explain_timeouts({});
    messages_.emplace(run_);
}

QString DesignPage::latest_message() const { return messages_ ? messages_->text() : QString(); }

void DesignPage::keep() {
    if (document_) return;
    document_ = run_.browser().find_element(Locator::css(u"html"_s));
    messages_.emplace(run_);
}

void DesignPage::expect_artwork() { artwork_.emplace(run_, QFileInfo(run_.job.image_path).size()); }

void DesignPage::check() const {
    require_same();
    if (artwork_ && artwork_->has_failed()) throw RunFailedError(u"The marketplace did not take the artwork."_s);
}

/// Somebody may have clicked on, and a site may load its page anew or lead to another one.
void DesignPage::require_same() const {
    try {
        if (document_) document_->is_displayed();
    } catch (const webdriver::WebDriverError& error) {
        if (error.code() == u"stale element reference") throw PageFailedError(PAGE_LOST);
        throw;
    }
    const QString address = run_.browser().current_url();
    if (const QString edit_url = proven_edit_url(address); !edit_url.isNull()) run_.early_address = edit_url;
    const QString design = named_design(address);
    if (run_.job.is_edit_mode() && !design.isEmpty() && design != named_design(run_.job.design.edit_url))
        throw PageFailedError(ANOTHER_DESIGN);
}

/// A page that did not get what it asked for may never show it. What it has withdrawn by itself, it no longer needs.
void DesignPage::require_connection() const {
    for (const PageRequest& request : requests_->requests()) {
        const int status = request.status.value_or(200);
        const bool has_failed = (status == 0 || status >= 500) && !request.is_withdrawn;
        if (has_failed && endpoints::is_marketplace(request.address)) throw PageFailedError(CONNECTION_LOST);
    }
}

}  // namespace steps
