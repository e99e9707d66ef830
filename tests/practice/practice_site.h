#pragma once

#include "practice_design.h"
#include "practice_switches.h"

#include <QLatin1StringView>
#include <QString>
#include <QStringList>

#include <memory>

/// Imitation of the marketplace for tests and practice. Its pages behave like the real ones, and its server records
/// saved designs and sign-ins. Reachable only from this computer. Thread-safe.
class PracticeSite {
public:
    /// Login of the only account.
    static constexpr QLatin1StringView EMAIL{"seller@example.com"};
    static constexpr QLatin1StringView PASSWORD{"practice makes perfect"};

    /// Starts the server. Port 0 selects any free port. Designs are stored in the folder if one is given.
    /// Throws std::runtime_error if the port is in use.
    explicit PracticeSite(int port = 0, const QString& folder = {});
    ~PracticeSite();

    QString host() const;                        ///< value for VANTRELLE_MARKETPLACE_HOST: "localhost:PORT"
    QString address(const QString& path) const;  ///< full URL of a page
    QString chrome_argument() const;             ///< command-line argument that makes Chrome trust this site

    void set(const PracticeSwitches& switches);
    void sign_everyone_out();
    void go_offline();  ///< stops the server until go_online() is called
    void go_online();

    QList<PracticeDesign> designs() const;  ///< saved designs, oldest first
    QStringList sign_ins() const;           ///< email used for each sign-in, oldest first
    QStringList phished_texts() const;      ///< texts typed on the phishing page that `foreign_sign_in` opens
    QStringList script_errors() const;      ///< unexpected errors in the pages' scripts
    int answered_surveys() const;
    int page_loads(const QString& id) const;  ///< number of times that pages have loaded this design

    QString add_design(const PracticeDesign& design);  ///< returns the URL of its edit page

private:
    struct Server;
    std::unique_ptr<Server> server_;
};
