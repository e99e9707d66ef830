#pragma once

#include <QStringList>
#include <QWidget>

/// Page of the main window. To keep pages independent of each other and of the window, pass the objects and functions
/// that a page needs to its constructor.
class Page : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;

    /// Returns whether closing now could lose or stop work.
    virtual bool has_unsaved_work() const { return false; }
    virtual bool confirm_close() { return true; }  ///< asks about this work; returns false to keep the window open

    /// Called when Shift+Tab has moved the focus from outside the page to its last control.
    virtual void on_backtab_entered();

    // The following functions are called when the program closes, in this order. If one throws, the exception is logged
    // and the next one is called.

    enum class CloseReason { ByUser, BySystem };  ///< BySystem: closed by a log-off or signal, without asking the user

    /// Saves the page's unsaved changes, unless the user discards them. Continues after failures. Returns a one-line
    /// message for each kind of data that could not be saved. Called again if the user chooses to retry.
    virtual QStringList save(CloseReason /*reason*/) { return {}; }
    virtual void prepare_for_shutdown() {}  ///< stops running tasks while the window is still visible

protected:
    virtual void on_visited() {}   ///< called when the page appears, but not after the window was minimized
    virtual void on_restored() {}  ///< called when the page reappears with the minimized window

    /// Ends editing in all number fields: applies the typed numbers if the user closes the window, otherwise restores
    /// the previous ones. For implementations of save().
    void finish_typing(CloseReason reason);

    void showEvent(QShowEvent* event) final;
};
