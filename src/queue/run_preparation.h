#pragma once

#include "automation/browser/browser.h"
#include "automation/run/run_failure.h"
#include "services/stored_login.h"

#include <QObject>

#include <functional>
#include <memory>
#include <optional>

/// Preparation of a card's run. It reads the marketplace login, then obtains the browser, without blocking the GUI.
class RunPreparation : public QObject {
    Q_OBJECT

public:
    using Ready = std::function<void(const StoredLogin::Login&, std::shared_ptr<BrowserSession>)>;
    using Failed = std::function<void(const RunFailure&)>;

    RunPreparation(QSettings& settings, Browser& browser);

    /// Starts the preparation and later calls one of the callbacks. Calls neither if the preparation is cancelled or
    /// another one begins.
    void begin(Ready ready, Failed failed);
    void cancel() { pending_.reset(); }

    /// Closes the browser, even if it is still starting. `reason` is a remark for the console.
    void close_browser(const QString& reason);

private:
    struct PendingRequest {
        int number;
        Ready ready;
        Failed failed;
        std::optional<StoredLogin::Login> login = {};
    };

    bool is_current(int number) const { return pending_ && pending_->number == number; }
    void on_login_read(int number, const std::optional<StoredLogin::Login>& login);
    void request_browser();
    void on_browser_response(int number, const std::function<void(const PendingRequest&)>& respond);

    StoredLogin login_;
    Browser& browser_;
    std::optional<PendingRequest> pending_;
    int last_number_ = 0;
    bool is_browser_requested_ = false;
    bool must_close_requested_browser_ = false;
};
