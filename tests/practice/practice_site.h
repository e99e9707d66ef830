#pragma once

#include "practice_design.h"
#include "practice_switches.h"

#include <QLatin1StringView>
#include <QString>
#include <QStringList>

#include <memory>

/// A marketplace to practise on: a server for this computer alone whose pages behave like the real ones and which
/// remembers what arrived. Every function may be called from any thread.
class PracticeSite {
public:
    /// The one account that can sign in.
    static constexpr QLatin1StringView EMAIL{"seller@example.com"};
    static constexpr QLatin1StringView PASSWORD{"practice makes perfect"};

    /// Starts to serve, on any free port unless one is given. Designs are kept in the folder when there is one.
    /// Throws std::runtime_error when the port is taken.
    explicit PracticeSite(int port = 0, const QString& folder = {});
    ~PracticeSite();

    QString host() const;                        ///< "localhost:PORT", for VANTRELLE_MARKETPLACE_HOST
    QString address(const QString& path) const;  ///< a page's full address
    QString chrome_argument() const;             ///< makes Chrome trust exactly this site

    void set(const PracticeSwitches& switches);
    void sign_everyone_out();
    void go_away();  ///< from now on nobody reaches the site
    void come_back();

    QList<PracticeDesign> designs() const;  ///< the oldest first
    QStringList sign_ins() const;           ///< the addresses that signed in, in their order
    QStringList typed_elsewhere() const;    ///< what the page of "foreign_sign_in" got to see
    QStringList script_errors() const;      ///< mistakes in the pages' own scripts
    int answered_surveys() const;
    int openings(const QString& id) const;  ///< how often a page has asked for this design

    QString add_design(const PracticeDesign& design);  ///< gives the address of its edit page

private:
    struct Server;
    std::unique_ptr<Server> server_;
};
