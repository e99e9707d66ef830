#pragma once

#include <QFrame>

#include <functional>

class QLabel;
class QPushButton;

/// Message about the latest change to a page, with a button to undo it. Ctrl+Z also undoes changes while the page is
/// visible, except in text fields, which have their own undo. If the page's layout doesn't contain the message, it
/// covers the page's lower edge.
class UndoLine : public QFrame {
    Q_OBJECT

public:
    /// Function that is called when the user presses Ctrl+Z outside a text field. If the user must confirm the next
    /// undo step by pressing Ctrl+Z again, it returns the step's description. Otherwise, and on that second press, it
    /// returns an empty string.
    using UndoConfirmation = std::function<QString()>;

    explicit UndoLine(QWidget* page, const UndoConfirmation& step_to_confirm);

    /// Shows the description of a change with an Undo button, until the user hides the line or another message
    /// replaces it. An empty string hides the line.
    void offer_undo(const QString& description);

    /// Shows a result, such as that of an undo, for a few seconds, and the step that Ctrl+Z would undo next, if any.
    /// Hides the Undo button, so that an accidental second click doesn't undo that step, too.
    void show_outcome(const QString& outcome, const QString& next);

    /// Updates the visible text after a name in it has changed, for example that of a template. A hidden line stays
    /// hidden.
    void update_texts(const QString& outcome, const QString& next);

signals:
    void undo_requested();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void undo_or_confirm(QString step);
    void set_text(const QString& text);
    void move_to_page_edge();

    QLabel* const text_;
    QPushButton* const undo_btn_;
    class QTimer* const hide_timer_;
    /// Description of the next step to undo. While the undo line is hidden, the first Ctrl+Z only shows this step, and
    /// a second one undoes it. Empty after a new change, which a single Ctrl+Z undoes.
    QString next_step_;
    bool is_asking_ = false;
};
