#pragma once

#include <QObject>
#include <QString>

#include <memory>

/// The `error` of a run that ended between its last click and the proof of what it did.
inline constexpr QLatin1StringView MAYBE_SUBMITTED{
    "The listing may already have been submitted. Check the marketplace before running it again."};

/// The `error` of a run that the marketplace turned away at the door.
inline constexpr QLatin1StringView LOGIN_REFUSED{
    "The marketplace did not accept the login. Check the email and password under Settings > Marketplace > Amazon "
    "Account Autologin, then try again."};

class AutomationWorkerSignals : public QObject {
    Q_OBJECT

signals:
    void progress(int percentage, const QString& message);
    void finished(const QString& message, const QString& action, const QString& edit_url);  ///< null: no address found
    void error(const QString& message);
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
