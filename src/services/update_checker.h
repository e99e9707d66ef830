#pragma once

#include <QObject>
#include <QString>
#include <QTimer>

class QNetworkAccessManager;
class QNetworkReply;

/// A newer version of the program, as its maker's service describes it. All of it comes from outside.
struct Update {
    QString latest_version;
    QString changelog;
    QString download_url;  ///< null: there is none that could be opened safely
};

/// Asks the maker's service whether there is a newer version. Each check ends with exactly one signal, unless the
/// checker is destroyed meanwhile.
class UpdateChecker : public QObject {
    Q_OBJECT

public:
    explicit UpdateChecker(QObject* parent = nullptr);
    ~UpdateChecker() override;

    static bool is_configured();  ///< the build names the service and has its key

    void start();  ///< nothing while a check runs
    bool is_running() const { return reply_ != nullptr; }

signals:
    void update_available(const Update& update);
    void no_update_available();
    void update_failed(const QString& message);

private:
    void finish();
    void read_reply(const QByteArray& body);

    QNetworkAccessManager* const network_;
    QNetworkReply* reply_ = nullptr;
    QTimer limit_;  ///< for the whole check: a service may send one byte after another
};
