#pragma once

#include "automation/browser/browser_session.h"
#include "automation/design/card_job.h"
#include "automation/design/design_plan.h"
#include "automation/run/card_worker.h"
#include "automation/run/message_history.h"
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

/// Error that usually ends the run: RunContext::attempt() rethrows it. Its message is written for the user.
class RunFailedError : public std::runtime_error {
public:
    explicit RunFailedError(const QString& message, FailureKind kind = FailureKind::Failed)
        : std::runtime_error(message.toStdString()), kind_(kind) {}
    FailureKind kind() const { return kind_; }

private:
    FailureKind kind_;
};

/// Failure of the marketplace's page. The listing may succeed on a newly opened page.
class PageFailedError : public RunFailedError {
    using RunFailedError::RunFailedError;
};

/// Failure to reach the marketplace, which affects all runs.
class OfflineError : public PageFailedError {
public:
    OfflineError()
        : PageFailedError(QStringLiteral("The marketplace cannot be reached. Check the internet connection, then press "
                                         "Resume Automation."),
                          FailureKind::MarketplaceUnreachable) {}
};

/// Context for the steps of a run: the card's data, the browser, and functions for waiting that respond to a pause, a
/// cancellation and a closed browser. Use it only on the run's thread.
class RunContext {
public:
    RunContext(CardJob job, std::shared_ptr<BrowserSession> browser, RunControl& control, RunLog::Progress progress);
    Q_DISABLE_COPY_MOVE(RunContext)

    const CardJob job;
    DesignPlan plan{job};
    RunLog log;
    QStringList temporary_files;    ///< paths of files to delete when the run ends
    QString autosaved_url;          ///< edit URL shown before the submission; a new design has one only if autosaved
    MessageHistory messages;        ///< messages that the page has shown after the run's entries
    std::function<void()> on_wait;  ///< called about twice a second while the run waits; must not wait itself

    /// Opens a background tab and returns a context for it, whose warnings are only logged. `default_timeout_sec`
    /// applies only if it is shorter than the run's default timeout.
    RunContext in_background_tab(int default_timeout_sec);

    webdriver::Session& browser();

    /// Waits while the run is paused. Throws OperationCancelledError if it was cancelled or finds the browser closed.
    void check_cancelled();
    bool is_cancelled() const { return control_.is_cancelled(); }

    /// Returns the time of a clock that stands still while the run is paused. Use it for timeouts that span several
    /// calls of wait_for().
    std::chrono::steady_clock::time_point now() const { return Clock::now() - control_.time_paused(); }

    void sleep(double seconds);                                       ///< divides the time by the automation speed
    void sleep_unscaled(std::chrono::steady_clock::duration length);  ///< ignores the automation speed
    void delay_with_safety(double minimum_seconds = 0.1);
    double seconds_slept() const { return std::chrono::duration<double>(total_sleep_).count(); }

    /// Calls `poll` repeatedly until it returns a result, for at most `seconds` (0: the default timeout). Retries after
    /// is_retryable() errors. `awaited` names the element in the error message, such as "The password field".
    template <typename Poll>
    auto wait_for(const QString& awaited, const Poll& poll, int seconds = 0) {
        const webdriver::Wait wait = this->wait(seconds);
        try {
            return wait.until(awaited, poll);
        } catch (const webdriver::WaitTimeout&) {
            if (on_timeout_ && wait.limit >= std::chrono::seconds(job.settings.default_timeout_sec)) on_timeout_();
            throw;
        }
    }
    /// Calls `condition` repeatedly until it returns true or now() has reached `end`, and returns its last result.
    /// Unlike wait_for(), doesn't retry after errors or explain a timeout.
    bool poll(const std::function<bool()>& condition, std::chrono::steady_clock::time_point end);

    /// Sets a function that is called when wait_for() times out. It may throw an error that explains the timeout
    /// better. Waits that are shorter than the default timeout don't call it: they are for things that a page may lack.
    void set_timeout_handler(std::function<void()> explain) { on_timeout_ = std::move(explain); }

    /// Returns whether an error may only mean that the page isn't ready yet. A click that failed with such an error had
    /// no effect, unless the error was caused by a page or an alert that the click itself has opened.
    bool is_retryable(const webdriver::WebDriverError& error) {
        return wait(0).retryable_errors.contains(error.code());
    }

    /// Returns the first visible match. Scrolls to matches that seem hidden: while a dialog keeps the page from
    /// scrolling, the browser reports elements outside the visible area as hidden.
    std::optional<webdriver::Element> find_visible(const webdriver::Locator& locator);
    webdriver::Element wait_present(const webdriver::Locator& locator, const QString& awaited, int seconds = 0);
    webdriver::Element wait_visible(const webdriver::Locator& locator, const QString& awaited, int seconds = 0);
    webdriver::Element wait_clickable(const webdriver::Locator& locator, const QString& awaited, int seconds = 0);

    /// Clicks an element. If something covers it, scrolls to it and tries once more. If clicks have been blocked for
    /// two seconds, first tries to close the overlay. Throws RunFailedError if a cookie banner stays too long.
    void click(const webdriver::Element& element);

    /// Waits for an element, for at most `seconds` (0: the default timeout), and clicks it. Retries while a dialog that
    /// is fading out or a brief notification covers it. `awaited` names the element in the error message.
    webdriver::Element click(const webdriver::Locator& locator, const QString& awaited, int seconds = 0);

    void send_file(const webdriver::Element& input, const QString& file_path);
    bool has_sent_file() const { return has_sent_file_; }

    /// Returns the timeout for a button that the page may disable until it has processed an uploaded file. Returns 0,
    /// which stands for the default timeout, if the run has sent no file.
    int post_upload_timeout_sec() const;

    /// Runs an action and returns whether it succeeded. On failure, warns the user with the text `failure` and the
    /// reason, and copies the reason to `reason`. Does neither if the run was cancelled. Rethrows RunFailedError, which
    /// usually ends the run.
    bool attempt(const QString& failure, const std::function<void()>& action, QString* reason = nullptr);
    /// Like attempt(), but prints a failure to the console instead of warning the user. For failures that are harmless,
    /// expected or reported later.
    bool attempt_quietly(const QString& failure, const std::function<void()>& action, QString* reason = nullptr);

    void scroll_to(const webdriver::Element& element);
    void script_click(const webdriver::Element& element);

    /// Rethrows the error if it is a RunFailedError, and cancels the run if the error means that the session is lost.
    /// Call it only in the `catch` block of the error.
    void rethrow_if_fatal(const std::exception& error);

private:
    using Clock = std::chrono::steady_clock;

    bool attempt(const std::function<void()>& action, const std::function<void(const QString& reason)>& report);
    webdriver::Wait wait(int seconds);
    void close_persistent_overlay(const webdriver::Element& element);
    void monitor_browser_health();
    void handle_unexpected_browser_shutdown();

    std::shared_ptr<BrowserSession> browser_;
    RunControl& control_;
    std::optional<Clock::time_point> last_browser_ping_;
    std::optional<Clock::time_point> covered_since_;  ///< time of the first blocked click since the last successful one
    Clock::duration total_sleep_{};
    std::function<void()> on_timeout_;
    bool has_sent_file_ = false;
};
