#include "queue/run_preparation.h"

#include "foundation/background_task.h"
#include "foundation/task_pools.h"

#include <utility>

using namespace Qt::StringLiterals;

RunPreparation::RunPreparation(QSettings& settings, Browser& browser) : login_(settings), browser_(browser) {}

void RunPreparation::begin(Ready ready, Failed failed) {
    const int number = ++last_number_;
    pending_ = PendingRequest{number, std::move(ready), std::move(failed)};
    run_in_background(
        pools::files(), this, [stored = login_.encrypted()] { return StoredLogin::get_amazon_credentials(stored); },
        [this, number](const auto& login) { on_login_read(number, login); });
}

void RunPreparation::on_login_read(int number, const std::optional<StoredLogin::Login>& login) {
    if (!is_current(number)) return;
    if (login) {
        pending_->login = login;
        request_browser();
    } else {
        std::exchange(pending_, std::nullopt)
            ->failed({u"Amazon credentials not found in Settings."_s, FailureKind::LoginMissing});
    }
}

/// Requests the browser unless a request is pending: two requests could start two browsers with the same profile.
void RunPreparation::request_browser() {
    if (is_browser_requested_) return;
    is_browser_requested_ = true;
    const int number = pending_->number;
    browser_.obtain(
        this,
        [this, number](const std::shared_ptr<BrowserSession>& session) {
            on_browser_response(number,
                                [session](const PendingRequest& request) { request.ready(*request.login, session); });
        },
        [this, number](const BrowserFailure& failure) {
            on_browser_response(number, [failure](const PendingRequest& request) {
                const FailureKind kind =
                    failure.steps.isEmpty() ? FailureKind::BrowserNotStarted : FailureKind::NoDriver;
                request.failed({failure.message, kind, failure.title, failure.details, failure.steps});
            });
        });
}

void RunPreparation::on_browser_response(int number, const std::function<void(const PendingRequest&)>& respond) {
    is_browser_requested_ = false;
    const bool must_close = std::exchange(must_close_requested_browser_, false);
    if (must_close) browser_.close(u"Cancelled while the browser started"_s);
    if (is_current(number) && !must_close)
        respond(*std::exchange(pending_, std::nullopt));
    else if (pending_ && pending_->login)
        request_browser();
}

void RunPreparation::close_browser(const QString& reason) {
    must_close_requested_browser_ = is_browser_requested_;
    browser_.close(reason);
}
