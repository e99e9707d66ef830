#pragma once

#include "store/card_status.h"

#include <QObject>
#include <QString>

#include <memory>

/// How a run ended that did not prove its success. The program decides by it; messages are for people.
enum class FailureKind {
    Failed,          ///< nothing was submitted
    Cancelled,       ///< somebody wanted it so
    LoginMissing,    ///< there is none in the settings
    LoginRefused,    ///< the marketplace does not accept it
    NotLetIn,        ///< the sign-in did not end: it waits for a code that nobody typed, or for something else
    AnotherAccount,  ///< the browser is signed in, but not with the run's login
    SignedOut,       ///< by the marketplace, before the last click
    NoInternet,      ///< nothing was submitted
    MaybeSubmitted,  ///< the run ended between its last click and the proof of what it did
    ServerTrouble,   ///< the same, because the marketplace answered the last click with a server error
};

/// Keeps a new design from being submitted as long as anybody holds a copy, for some seconds at most.
using SubmissionHold = std::shared_ptr<const void>;

class AutomationWorkerSignals : public QObject {
    Q_OBJECT

signals:
    void progress(int percentage, const QString& message);
    void finished(const QString& message, const QString& action, const QString& edit_url);  ///< null: no address found
    void error(FailureKind kind, const QString& message);

    /// The last click of a new design comes next. Whoever wants to note that first keeps the hold until it is done.
    void about_to_submit(const SubmissionHold& hold);

    void driver_shutdown();
};

/// A job that takes one card through the marketplace. Make it on the GUI thread, hold it in a shared pointer, and let
/// the `automation` pool call run() once. Every started run ends with exactly one `finished` or `error`.
class CardWorker {
public:
    virtual ~CardWorker() = default;

    virtual std::shared_ptr<AutomationWorkerSignals> signal_holder() const = 0;
    virtual void run() = 0;

    // From any thread; they return at once.
    virtual void cancel() = 0;
    virtual void pause() = 0;
    virtual void resume() = 0;

    virtual bool is_paused() const = 0;
    virtual bool is_edit_mode() const = 0;
};
