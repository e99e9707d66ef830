#pragma once

#include <QFrame>

#include <functional>

class QLabel;
class QPushButton;

/// Lies over the lower edge of a page and moves nothing there: says what has just been done to many things at once, and
/// offers to take it back. Ctrl+Z asks for the same on that page, unless a text has the focus, which has its own undo.
class UndoLine : public QFrame {
    Q_OBJECT

public:
    /// What Ctrl+Z would take back and somebody has to be asked about first; null: it may. The next press does it.
    using AskFirst = std::function<QString()>;

    explicit UndoLine(QWidget* page, const AskFirst& ask_first);

    /// What has been done. Stays, with a button that takes it back. Hides when there is nothing to say.
    void offer_undo(const QString& what);

    /// What came of an undo, and what another one would take back. It has no button: one click more would reach for
    /// something else. Stays while there is a next one, else as long as it takes to read.
    void tell(const QString& outcome, const QString& next);

    /// What was said last, and what another undo would take back, as both read by now. A hidden line stays hidden.
    void reword(const QString& said, const QString& next);

signals:
    void undo_requested();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void show_text(const QString& text);
    void find_place();

    QLabel* const text_;
    QPushButton* const undo_btn_;
    class QTimer* const end_;
    int least_width_ = 0;
    QString question_;  ///< what the line asks about; null: it only tells
};
