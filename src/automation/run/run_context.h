#pragma once

#include "automation/browser/browser_session.h"
#include "automation/design/card_job.h"
#include "automation/design/design_plan.h"
#include "automation/run/card_worker.h"
#include "automation/run/run_control.h"
#include "automation/run/run_log.h"
#include "webdriver/element.h"
#include "webdriver/locator.h"
#include "webdriver/session.h"
#include "webdriver/wait.h"

#include <QString>
#include <QStringList>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>

/// The run ends with exactly this text, before anything is submitted.
class RunFailedError : public std::runtime_error {
public:
    explicit RunFailedError(const QString& message, FailureKind kind = FailureKind::Failed)
        : std::runtime_error(message.toStdString()), kind_(kind) {}
    FailureKind kind() const { return kind_; }

private:
    FailureKind kind_;
};

/// The marketplace's page has failed; on a fresh one, the listing may get through.
class PageFailedError : public RunFailedError {
    using RunFailedError::RunFailedError;
};

/// The marketplace is out of reach, for this run and every other one.
class OfflineError : public PageFailedError {
public:
    OfflineError()
        : PageFailedError(QStringLiteral("The marketplace cannot be reached. Check the internet connection, then press "
                                         "Resume Automation."),
                          FailureKind::NoInternet) {}
};

/// What a page step works with: the card's data, the browser, and ways to wait that notice a pause, a cancel and a
/// closed browser. It belongs to the run's own thread.
class RunContext {
public:
    RunContext(CardJob job, std::shared_ptr<BrowserSession> browser, RunControl& control, RunLog::Progress progress);
    Q_DISABLE_COPY_MOVE(RunContext)

    const CardJob job;
    DesignPlan plan{job};
    RunLog log;
    QStringList temporary_files;  ///< deleted when the run ends
    QString early_address;        ///< a new design's, when the browser has shown one before it was submitted

    /// The same run for something beside its way: in a tab behind the page, with short waits, and nobody is warned.
    RunContext beside(int default_timeout_sec);

    webdriver::Session& browser();

    /// Returns when the run may go on. Throws OperationCancelledError when it was cancelled or the browser was closed.
    void check_cancelled();
    bool is_cancelled() const { return control_.is_cancelled(); }

    void sleep(double seconds);                                 ///< divided by the automation speed
    void wait_out(std::chrono::steady_clock::duration length);  ///< however fast the user wants the automation
    void delay_with_safety(double minimum_seconds = 0.1);
    double seconds_slept() const { return std::chrono::duration<double>(slept_).count(); }

    /// Looks again and again until `look` finds something, for at most `seconds` (0: the default time-out). An element
    /// that isn't there yet, or no longer, counts as "not yet". `missing` says what did not appear, such as
    /// "The password field".
    template <typename Look>
    auto wait_for(const QString& missing, const Look& look, int seconds = 0) {
        try {
            return wait(seconds).until(missing, look);
        } catch (const webdriver::WaitTimeout&) {
            if (explain_timeout_) explain_timeout_();
            throw;
        }
    }
    /// `explain` is called after each wait in vain: it may know a better reason, and throw it.
    void explain_timeouts(std::function<void()> explain) { explain_timeout_ = std::move(explain); }

    /// Whether an error means just that. A click that fails so has not reached its element, unless it has left the
    /// page.
    bool is_not_yet(const webdriver::WebDriverError& error) { return wait(0).not_yet.contains(error.code()); }

    webdriver::Element wait_present(const webdriver::Locator& locator, const QString& missing, int seconds = 0);
    webdriver::Element wait_visible(const webdriver::Locator& locator, const QString& missing, int seconds = 0);
    webdriver::Element wait_clickable(const webdriver::Locator& locator, const QString& missing, int seconds = 0);

    /// Clicks an element. One that lies at the edge of a scrolled list, half hidden, is brought into the middle first,
    /// and a survey that stays over it is closed. A question about cookies is the user's: where it stays, the run ends.
    void click(const webdriver::Element& element);

    /// Clicks what can be clicked. A dialog that fades away or a passing note may cover it at first.
    webdriver::Element click(const webdriver::Locator& locator, const QString& missing, int seconds = 0);

    void send_file(const webdriver::Element& input, const QString& file_path);
    bool has_sent_file() const { return has_sent_file_; }

    /// The limit for a button that may be off: until the page has taken a file, it keeps some so.
    int seconds_after_upload() const;

    /// Does one piece of a step whose failure must not end the run: the user is warned with `failure` and the reason,
    /// unless the run is being cancelled. Returns whether it worked. If not, `reason` receives the reason, too.
    bool attempt(const QString& failure, const std::function<void()>& action, QString* reason = nullptr);
    /// The same for what changes nothing for the user: only the console tells it.
    bool attempt_quietly(const QString& failure, const std::function<void()>& action);

    void scroll_to(const webdriver::Element& element);
    void script_click(const webdriver::Element& element);

    /// To be called with every error that a step catches: one that ends the run is thrown again, and one that means
    /// that the browser is gone cancels it.
    void notice(const std::exception& error);

private:
    using Clock = std::chrono::steady_clock;

    bool attempt(const std::function<void()>& action, const std::function<void(const QString& reason)>& tell);
    webdriver::Wait wait(int seconds);
    void close_lasting_cover(const webdriver::Element& element);
    void monitor_browser_health();
    void handle_unexpected_browser_shutdown();

    std::shared_ptr<BrowserSession> browser_;
    RunControl& control_;
    std::optional<Clock::time_point> last_browser_ping_;
    std::optional<Clock::time_point> covered_since_;  ///< no click has reached its element since
    Clock::duration slept_{};
    std::function<void()> explain_timeout_;
    bool has_sent_file_ = false;
};
