#pragma once

#include <QStringList>
#include <QWidget>

/// One page of the main window. Pages know neither each other nor the window: the window builds them, hands them what
/// they need, connects their signals and takes them through the program's end.
class Page : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;

    /// Closing now would lose work that only the user can judge. Then they are asked before the window closes.
    virtual bool would_lose_work() const { return false; }
    virtual bool ask_about_work() { return true; }  ///< false: they want to go on working

    /// Shift+Tab has brought the focus here from outside the page, to its last control.
    virtual void entered_backwards();

    // The program's end, in this order. A step that throws is logged and the next one runs.

    enum class Ending { ByUser, BySystem };  ///< a log-off or a signal decides nothing in the user's name

    /// Writes what the page holds and the disk doesn't, going on after what fails. Gives one line for the user for each
    /// kind of work that could not be saved.
    virtual QStringList save(Ending /*ending*/) { return {}; }
    virtual void prepare_for_shutdown() {}  ///< stops what runs; the window is still visible

protected:
    virtual void visited() {}   ///< the user came to this page
    virtual void restored() {}  ///< the window, with this page, came back from minimised

    /// For save(): a number that is still being typed counts when it is the user who closes the window.
    void finish_typing(Ending ending);

    void showEvent(QShowEvent* event) final;
};
