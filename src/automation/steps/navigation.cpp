#include "automation/steps/navigation.h"

#include "automation/browser/browser_account.h"
#include "automation/run/run_context.h"
#include "automation/steps/listing_fields.h"
#include "automation/steps/open_design.h"
#include "automation/steps/result_edit_url.h"
#include "automation/steps/sign_in.h"
#include "foundation/console.h"
#include "foundation/endpoints.h"
#include "webdriver/error.h"

#include <QFileInfo>
#include <QSet>
#include <QUrl>

#include <algorithm>
#include <chrono>

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace {

const QString ANOTHER_ACCOUNT =
    u"The browser is signed in with another account. Press 'Clear Browser Data & Log Out' under Settings > Marketplace, then press Resume Automation."_s;

const QString CONNECTION_LOST = u"The connection to the marketplace was lost while the listing was being entered."_s;
const QString PAGE_LOST =
    u"The marketplace's page was reloaded or closed while the listing was being entered. Nothing was submitted."_s;
const QString ANOTHER_DESIGN = u"The marketplace is showing a different design. Nothing was submitted."_s;

/// Returns the lowercase ID of the design that the address belongs to: "new" for a new design, or an empty string if
/// the address isn't that of a design.
QString design_id(const QString& address) {
    const QString path = QUrl(address).path();
    return path.startsWith(u"/designs/") ? path.section(u'/', 2, 2).toLower() : QString();
}

/// Returns whether the form shows a title that the listing has, or with which it was submitted.
bool shows_own_title(RunContext& run) {
    steps::show_title(run);
    QSet<Fingerprint> shown;
    for (const QString& title : steps::shown_titles(run)) shown.insert(fingerprint_of_text(title));
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const QString title = run.job.listings_data.text(language, Field::Title);
        const auto is_own = [&](Fingerprint text) {
            return text == fingerprint_of_text(title) || run.job.design.may_have_sent(language, Field::Title, text);
        };
        if (std::ranges::any_of(shown, is_own)) return true;
    }
    return false;
}

/// Throws RunFailedError if the edit URL doesn't belong to the marketplace. Otherwise, the run could open another site
/// that imitates the sign-in page.
void require_marketplace_address(const QString& edit_url) {
    const QString host = edit_url.section(u"//"_s, 1).section(u'/', 0, 0).toLower();
    if (host != endpoints::base_host())
        throw RunFailedError(u"The design's edit URL does not belong to the marketplace."_s);
}

void log_location(RunContext& run) {
    try {
        run.log.debug_edit(u"Browser location after navigation: "_s + run.browser().current_url());
    } catch (const webdriver::WebDriverError& error) {
        run.log.debug_edit(u"Could not read browser URL after navigation: "_s + QString::fromUtf8(error.what()));
    }
}

/// Throws RunFailedError if the marketplace has locked the design, for example during a review. The page of a locked
/// design may show the reason, and all its fields are disabled or read-only. First waits for some time, since a page
/// may also lock its form while it loads or saves something.
void require_unlocked(RunContext& run) {
    constexpr auto IS_LOCKED = R"(
        const fields = [...document.querySelectorAll('[formcontrolname]')];
        const dialog = document.querySelector('#select-marketplace-button-original');
        return Boolean(dialog?.disabled) && fields.some(field => field.value) &&
            fields.every(field => field.disabled || field.readOnly);
    )";
    const auto is_unlocked = [&] {
        return run.browser().execute_idempotent_script(QString::fromLatin1(IS_LOCKED)) != Json(true);
    };
    if (run.poll(is_unlocked, run.now() + std::chrono::seconds(run.job.settings.default_timeout_sec))) return;
    const QString page_message = steps::page_messages(run).join(u' ');
    throw RunFailedError(u"The marketplace has locked this design for now."_s +
                         (page_message.isEmpty() ? QString() : u" It says: "_s + page_message));
}

}  // namespace

namespace steps {

void DesignPage::open() {
    const bool is_edit = run_.job.is_edit_mode();
    if (is_edit) require_marketplace_address(run_.job.design.edit_url);
    const QString target = is_edit ? run_.job.design.edit_url : endpoints::marketplace() + u"/designs/new"_s;
    const QString page = is_edit ? u"the edit page"_s : u"the create page"_s;

    run_.check_cancelled();
    run_.log.emit_progress(
        10, u"Navigating to %1..."_s.arg(page),
        {{"step", "navigation"}, {"mode", is_edit ? "edit" : "create"}, {"target_url", json::from_text(target)}});
    run_.log.debug_edit(u"Requesting target URL: "_s + target);
    const ShownPage shown_page = open_design(run_, target);
    log_location(run_);

    run_.check_cancelled();
    if (shown_page == ShownPage::SignIn) {
        run_.log.debug_edit(u"Login prompt detected after navigation."_s);
        run_.sleep(std::max(run_.job.settings.login_wait_sec, run_.job.settings.safety_sleep_seconds()));
        const bool is_finished = sign_in(run_);
        run_.log.emit_progress(50, u"Login successful. Navigating to %1..."_s.arg(page),
                               {{"step", "login"}, {"stage", "completed"}});
        const bool is_signed_in =
            is_finished ? open_design(run_, target) == ShownPage::Design : try_open_design(run_, target);
        if (!is_signed_in) throw RunFailedError(SIGN_IN_UNFINISHED, FailureKind::SignInUnfinished);
        run_.log.debug_edit(u"Completed login/MFA flow and reloaded target edit page."_s);
    } else {
        if (browser_account::is_different(run_.job.amazon_email))
            throw RunFailedError(ANOTHER_ACCOUNT, FailureKind::WrongAccount);
        run_.log.debug_edit(u"Editor workspace markers detected; session appears active."_s);
        console::print(u"[DEBUG] Login is active."_s);
        run_.log.emit_progress(50, u"Login confirmed."_s, {{"step", "login"}, {"stage", "reused_session"}});
        run_.log.debug_edit(u"Session already authenticated; continuing without relogin."_s);
    }
    if (is_edit) identify_design();
    RequestWatch::clear_earlier_pages(run_);
    requests_.emplace(run_);
    // If a later timeout is caused by a failed page or connection, report that cause instead of the timeout.
    run_.set_timeout_handler([this] { throw_if_page_failed(); });
}

/// Remembers the ID in the opened page's address. The marketplace may have moved the design to a new address. Throws
/// RunFailedError if the browser was redirected to a design that doesn't seem to be this listing's.
void DesignPage::identify_design() {
    opened_design_ = design_id(run_.browser().current_url());
    if (opened_design_ == design_id(run_.job.design.edit_url)) return;
    const bool is_own = run_.attempt_quietly(u"The page that opened shows another title"_s, [this] {
        run_.wait_for(u"The listing's title"_s, [this] { return shows_own_title(run_); });
    });
    if (!is_own) throw RunFailedError(ANOTHER_DESIGN);
}

void DesignPage::throw_if_page_failed() const {
    if (is_unpinned_) return;
    throw_if_signed_out(run_, u" Run the listing again."_s);
    require_same_page();
    // A failed request can make the run start again on a new page. On the last attempt, ignore failed requests, since
    // the listing may succeed without their data.
    if (requests_ && !is_last_ && requests_->may_lack_data()) throw PageFailedError(CONNECTION_LOST);
    if (run_.job.is_edit_mode()) require_unlocked(run_);
}

DesignPage::~DesignPage() { run_.set_timeout_handler({}); }

void DesignPage::unpin() {
    is_unpinned_ = true;
    run_.set_timeout_handler({});
    messages_.emplace(run_);
}

QString DesignPage::new_messages() const { return messages_ ? messages_->text() : QString(); }

void DesignPage::pin() {
    if (document_) return;
    document_ = run_.browser().find_element(Locator::css(u"html"_s));
    messages_.emplace(run_);
}

void DesignPage::expect_artwork() { artwork_.emplace(run_, QFileInfo(run_.job.image_path).size()); }

void DesignPage::check() const {
    require_same_page();
    if (artwork_ && artwork_->has_failed()) throw RunFailedError(u"The marketplace did not accept the artwork."_s);
}

/// Throws PageFailedError if the page was reloaded or left since pin(), or if an edit's page shows another design. Also
/// records the edit URL in the browser's address. A new design has one once the marketplace has autosaved it.
void DesignPage::require_same_page() const {
    if (document_ && document_->is_stale()) throw PageFailedError(PAGE_LOST);
    const QString address = run_.browser().current_url();
    if (const QString edit_url = parse_edit_url(address); !edit_url.isNull()) run_.autosaved_url = edit_url;
    const QString design = design_id(address);
    if (run_.job.is_edit_mode() && !design.isEmpty() && design != opened_design_) throw PageFailedError(ANOTHER_DESIGN);
}

}  // namespace steps
