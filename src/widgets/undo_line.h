#pragma once

#include <QFrame>

class QLabel;
class QPushButton;

/// Lies over the lower edge of a page and moves nothing there: says what has just been done to many things at once, and
/// offers to take it back. Ctrl+Z asks for the same on that page, unless a text has the focus, which has its own undo.
class UndoLine : public QFrame {
    Q_OBJECT

public:
    explicit UndoLine(QWidget* page);

    /// Stays while there is something to take back, else as long as it takes to read. Hides when there is nothing to
    /// say.
    void say(const QString& what, bool can_undo);

signals:
    void undo_requested();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void find_place();

    QLabel* const text_;
    QPushButton* const undo_btn_;
    class QTimer* const end_;
};
