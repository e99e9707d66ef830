#pragma once

#include <QFrame>

#include <functional>

class QLabel;
class QPushButton;

/// Says what has just been done to many things at once, and offers to undo it. Ctrl+Z does the same anywhere on the
/// page, except in a text field, which has its own undo. The page's layout places the line; without a row there, it
/// lies over the page's lower edge.
class UndoLine : public QFrame {
    Q_OBJECT

public:
    /// Returns the step that the user should confirm before Ctrl+Z undoes it; empty if there is nothing to confirm.
    using AskFirst = std::function<QString()>;

    explicit UndoLine(QWidget* page, const AskFirst& ask_first);

    /// Shows what has been done, with a button that undoes it, until something else is shown. An empty text hides the
    /// line.
    void offer_undo(const QString& what);

    /// Shows the result of an undo for some seconds, and the step that Ctrl+Z would undo next. There is no button: a
    /// second click would undo that step, too.
    void tell(const QString& outcome, const QString& next);

    /// Updates the names in the text, such as that of a renamed template. A hidden line stays hidden.
    void reword(const QString& said, const QString& next);

signals:
    void undo_requested();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void set_text(const QString& text);
    void find_place();

    QLabel* const text_;
    QPushButton* const undo_btn_;
    class QTimer* const end_;
    QString next_;  ///< step to confirm if the line is hidden when Ctrl+Z is pressed
    bool is_asking_ = false;
};
