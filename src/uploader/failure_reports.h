#pragma once

#include "store/card.h"
#include "uploader/run_failure.h"
#include "widgets/dialog_text.h"

#include <QList>
#include <QObject>
#include <QPointer>

class QWidget;

/// Tells the user why a card failed. Every failure goes into the automation log. A dialog shows only the first one: a
/// run of a hundred cards would open a hundred. The run goes on while it is open.
class FailureReports : public QObject {
    Q_OBJECT

public:
    explicit FailureReports(QWidget* page) : page_(page) {}

    void report(Card* card, const RunFailure& failure);  ///< null: a card that has gone
    void end_run();                                      ///< names the listings that may have been submitted

private:
    QWidget* const page_;
    QList<QPointer<Card>> unproven_;
    bool is_help_dialog_shown_ = false;   ///< once a run: what users can set right, they try again
    bool is_error_dialog_shown_ = false;  ///< once in the page's life; each card shows its own failure, too
};

/// "#2, #5"
QString numbers_of(const QList<Card*>& cards);

/// Shows a message from the next turn of the event loop: the caller must not wait until the user has closed it.
void show_message_later(QWidget* page, const QString& title, const QString& message, const DialogText& details = {});
