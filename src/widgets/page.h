#pragma once

#include <QWidget>

/// One page of the main window. Pages know neither each other nor the window: the window builds them, hands them what
/// they need, connects their signals and takes them through the program's end.
class Page : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;

    // The program's end, in this order. A step that throws is logged and the next one runs.

    /// Writes the cards that exist only in the page's widgets, going on after one that fails. Gives how many failed.
    virtual int save_all_cards_to_db() { return 0; }
    virtual void prepare_for_shutdown() {}  ///< stops what runs; the window is still visible
    virtual void finish_shutdown() {}       ///< closes what the page holds open; the tasks have ended, as a rule

protected:
    /// The user came to this page. Coming back from minimised is no visit.
    virtual void visited() {}

    void showEvent(QShowEvent* event) final;
};
