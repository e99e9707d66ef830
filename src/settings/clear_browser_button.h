#pragma once

#include <QPushButton>
#include <QTimer>

#include <functional>

/// Throws away what the automation's browser keeps, and signs it out by that.
class ClearBrowserButton : public QPushButton {
    Q_OBJECT

public:
    struct Browser {
        std::function<bool()> is_in_use;                          ///< by a listing's run
        std::function<void(std::function<void()> closed)> close;  ///< calls back from any thread once it is gone
    };
    explicit ClearBrowserButton(Browser browser);

private:
    void delete_chrome_profile();
    void close_browser();
    void remove_profile();
    void finish(const QString& title, const QString& message);

    const Browser browser_;
    QTimer patience_;  ///< runs while the browser closes
};
