#pragma once

#include "foundation/json.h"
#include "uploader/run_failure.h"

#include <QObject>

class QWidget;

/// Tells the user why a card failed: always in the automation log, in a dialog only when it is news. Nothing waits for
/// the dialog to be closed.
class FailureReports : public QObject {
    Q_OBJECT

public:
    explicit FailureReports(QWidget* page) : page_(page) {}

    void begin_run() { is_login_dialog_shown_ = false; }
    void report(const Json& card_number, const RunFailure& failure);

private:
    QWidget* const page_;
    bool is_login_dialog_shown_ = false;  ///< once a run
    bool is_error_dialog_shown_ = false;  ///< once in the page's life; after that the cards tell it themselves
};

/// Shows a message once the present work is done.
void show_message_later(QWidget* page, const QString& title, const QString& message, const QString& details = {});
