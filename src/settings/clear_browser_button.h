#pragma once

#include <QPushButton>
#include <QTimer>

#include <functional>

/// Button that deletes the profile of the automation's browser, so that the next run must log in again.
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
    /// Timer that starts the deletion: as soon as the browser has closed, but at the latest after 10 seconds.
    QTimer deletion_timer_;
};
