#pragma once

#include "automation/browser/browser_session.h"
#include "automation/design/card_job.h"
#include "automation/run/card_worker.h"
#include "automation/run/run_control.h"
#include "webdriver/error.h"

#include <QString>

#include <functional>
#include <memory>
#include <variant>

class RunContext;
struct EnteredListing;

namespace steps {
class DesignPage;
struct Submission;
}  // namespace steps

/// Worker that uploads the listing of one card with the shared browser. Once the listing has been submitted
/// successfully, the run emits `finished` even if it was cancelled in the meantime.
class DivavAutomationWorker : public CardWorker {
public:
    /// The queue switches `pause` on to make the run wait.
    DivavAutomationWorker(std::shared_ptr<BrowserSession> driver, CardJob job,
                          std::shared_ptr<const RunPause> pause = std::make_shared<const RunPause>());

    std::shared_ptr<AutomationWorkerSignals> signal_holder() const override { return signals_; }
    void run() override;
    void cancel() override;
    bool is_edit_mode() const override { return job_.is_edit_mode(); }

private:
    struct Success {
        QString message;
        QString action;
        QString edit_url;
    };
    struct Failure {
        FailureKind kind;
        QString message;
    };
    using Outcome = std::variant<Success, Failure>;

    Outcome try_process_card(RunContext& run);
    void report_failure(RunContext& run, const Failure& failure);
    Outcome process_card(RunContext& run);
    Outcome fill_in_and_submit(RunContext& run, steps::DesignPage& page);
    void require_country() const;
    void register_thread();
    void prepare_browser(RunContext& run);
    Outcome submit(RunContext& run, steps::DesignPage& page, const EnteredListing& entered);
    void wait_until_stored(RunContext& run, const std::function<void(const SubmissionGuard&)>& announce) const;
    Outcome end_without_save(RunContext& run, const steps::Submission& submission, const EnteredListing& entered);
    DesignCheck check_design(RunContext& run, const steps::Submission& submission, const EnteredListing& entered);
    DesignCheck open_and_check_design(RunContext& run, const steps::Submission& submission,
                                      const EnteredListing& entered);
    Success succeed(RunContext& run, const steps::Submission& submission, const DesignCheck& check);
    Failure log_failed_submission(RunContext& run, FailureKind kind);
    Failure explain(RunContext& run, const std::exception& error);
    Failure explain_browser_error(RunContext& run, const webdriver::WebDriverError& error, Json details);
    Failure handle_cancellation(RunContext& run, const QString& reason, FailureKind kind);
    void clean_up(RunContext& run, const QString& edit_url);
    void request_driver_shutdown();
    Json short_image_path() const;

    const std::shared_ptr<AutomationWorkerSignals> signals_;
    CardJob job_;
    std::shared_ptr<BrowserSession> driver_;
    RunControl control_;
};
