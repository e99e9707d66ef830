#pragma once

#include "automation/browser/browser.h"
#include "queue/run_failure.h"
#include "services/stored_login.h"

#include <QObject>

#include <functional>
#include <memory>
#include <optional>

/// Gets what a card's worker cannot start without: the marketplace login, then the browser. Nothing here holds up the
/// window.
class RunPreparation : public QObject {
    Q_OBJECT

public:
    using Ready = std::function<void(const StoredLogin::Login&, std::shared_ptr<BrowserSession>)>;
    using Failed = std::function<void(const RunFailure&)>;

    RunPreparation(QSettings& settings, Browser& browser);

    /// Answers once, later. A preparation that is given up or followed by another is never answered.
    void begin(Ready ready, Failed failed);
    void give_up() { wanted_.reset(); }

    /// Closes the browser, also one that is just being started.
    void close_browser(const QString& reason);

private:
    struct Wanted {
        int number;
        Ready ready;
        Failed failed;
        std::optional<StoredLogin::Login> login = {};
    };

    bool is_wanted(int number) const { return wanted_ && wanted_->number == number; }
    void on_login_read(int number, const std::optional<StoredLogin::Login>& login);
    void request_browser();
    void on_browser_answer(int number, const std::function<void(const Wanted&)>& answer);

    StoredLogin login_;
    Browser& browser_;
    std::optional<Wanted> wanted_;
    int last_number_ = 0;
    bool is_browser_requested_ = false;
    bool is_requested_browser_unwanted_ = false;
};
