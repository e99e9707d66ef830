#include "queue/run_preparation.h"

#include "foundation/background_task.h"
#include "foundation/task_pools.h"

#include <utility>

using namespace Qt::StringLiterals;

RunPreparation::RunPreparation(QSettings& settings, Browser& browser) : login_(settings), browser_(browser) {}

void RunPreparation::begin(Ready ready, Failed failed) {
    const int number = ++last_number_;
    wanted_ = Wanted{number, std::move(ready), std::move(failed)};
    run_in_background(
        pools::files(), this, [stored = login_.encrypted()] { return StoredLogin::get_amazon_credentials(stored); },
        [this, number](const auto& login) { on_login_read(number, login); });
}

void RunPreparation::on_login_read(int number, const std::optional<StoredLogin::Login>& login) {
    if (!is_wanted(number)) return;
    if (login) {
        wanted_->login = login;
        request_browser();
    } else {
        std::exchange(wanted_, std::nullopt)
            ->failed({u"Amazon credentials not found in Settings."_s, FailureKind::LoginMissing});
    }
}

/// One request at a time: two would start two browsers on one profile.
void RunPreparation::request_browser() {
    if (is_browser_requested_) return;
    is_browser_requested_ = true;
    const int number = wanted_->number;
    browser_.obtain(
        this,
        [this, number](const std::shared_ptr<BrowserSession>& session) {
            on_browser_answer(number, [session](const Wanted& wanted) { wanted.ready(*wanted.login, session); });
        },
        [this, number](const BrowserFailure& failure) {
            on_browser_answer(number, [failure](const Wanted& wanted) {
                const FailureKind kind = failure.steps.isEmpty() ? FailureKind::NoBrowser : FailureKind::NoDriver;
                wanted.failed({failure.message, kind, failure.title, failure.details, failure.steps});
            });
        });
}

void RunPreparation::on_browser_answer(int number, const std::function<void(const Wanted&)>& answer) {
    is_browser_requested_ = false;
    const bool is_unwanted = std::exchange(is_requested_browser_unwanted_, false);
    if (is_unwanted) browser_.close(u"Cancelled while it started"_s);
    if (is_wanted(number) && !is_unwanted)
        answer(*std::exchange(wanted_, std::nullopt));
    else if (wanted_ && wanted_->login)
        request_browser();
}

void RunPreparation::close_browser(const QString& reason) {
    is_requested_browser_unwanted_ = is_browser_requested_;
    browser_.close(reason);
}
