#pragma once

#include "automation/browser/browser_session.h"
#include "automation/design/card_job.h"
#include "automation/run/card_worker.h"
#include "automation/run/run_control.h"
#include "webdriver/error.h"

#include <QString>

#include <functional>
#include <memory>

class RunContext;
struct EnteredListing;

namespace steps {
class DesignPage;
struct Submission;
}  // namespace steps

/// Worker that uploads the listing of one card with the shared browser. A run that is cancelled after the marketplace
/// has confirmed the submission can still succeed.
class DivavAutomationWorker : public CardWorker {
public:
    /// The run waits while `pause` is on.
    DivavAutomationWorker(std::shared_ptr<BrowserSession> driver, CardJob job,
                          std::shared_ptr<const RunPause> pause = std::make_shared<const RunPause>());

    std::shared_ptr<AutomationWorkerSignals> signal_holder() const override { return signals_; }
    void run() override;
    void cancel() override;
    bool is_edit_mode() const override { return job_.is_edit_mode(); }

private:
    RunResult try_process_card(RunContext& run);
    RunResult process_card(RunContext& run);
    RunResult fill_in_and_submit(RunContext& run, steps::DesignPage& page);
    void require_country() const;
    void register_thread();
    void prepare_browser(RunContext& run);
    RunResult submit(RunContext& run, steps::DesignPage& page, const EnteredListing& entered);
    steps::Submission submit_page(RunContext& run, steps::DesignPage& page, const EnteredListing& entered);
    void wait_until_stored(RunContext& run, const std::function<void(const SubmissionGuard&)>& announce) const;
    RunResult end_without_save(RunContext& run, const steps::Submission& submission, const EnteredListing& entered);
    DesignCheck check_design(RunContext& run, const steps::Submission& submission, const EnteredListing& entered);
    DesignCheck open_and_check_design(RunContext& run, const steps::Submission& submission,
                                      const EnteredListing& entered);
    void log_success(RunContext& run, const QString& action, const DesignCheck& check);
    RunFailure handle_failed_submission(RunContext& run, const steps::DesignPage& page,
                                        const steps::Submission& submission, const RunResult& result);
    RunFailure explain_failed_submission(RunContext& run, const steps::DesignPage& page,
                                         const steps::Submission& submission, const RunResult& result);
    QString log_failed_submission(RunContext& run, const steps::Submission& submission, const RunResult& result) const;
    RunFailure handle_error(RunContext& run, const std::exception& error);
    QString explain_browser_error(RunContext& run, const webdriver::WebDriverError& error, Json details) const;
    RunFailure handle_cancellation(RunContext& run, const QString& reason, FailureKind kind);
    void clean_up(RunContext& run, const QString& edit_url);
    void request_driver_shutdown();
    Json short_image_path() const;

    const std::shared_ptr<AutomationWorkerSignals> signals_;
    CardJob job_;
    std::shared_ptr<BrowserSession> driver_;
    RunControl control_;
};
