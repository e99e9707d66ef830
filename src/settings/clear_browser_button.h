#pragma once

#include <QPushButton>
#include <QTimer>

#include <functional>

/// Button that deletes the cookies and session data of the automation's browser, so that the next run must log in
/// again.
class ClearBrowserButton : public QPushButton {
    Q_OBJECT

public:
    struct Browser {
        std::function<bool()> is_in_use;  ///< whether the automation is currently using the browser
        /// Closes the browser, then calls `closed`, possibly on another thread.
        std::function<void(std::function<void()> closed)> close;
    };
    explicit ClearBrowserButton(Browser browser);

private:
    void delete_chrome_profile();
    void close_browser();
    void remove_profile();
    void finish(const QString& title, const QString& message);

    const Browser browser_;
    QTimer close_timeout_;  ///< deletes the data once the browser has closed or 10 seconds have passed
};
