#pragma once

#include "foundation/json.h"

#include <QHash>
#include <QString>
#include <QStringList>

struct PracticeSwitches;

/// Browser sessions, identified by their cookies, and the sign-in pages that the user must still complete in each.
class PracticeSessions {
public:
    struct Answer {
        QString next;   ///< path of the next page; empty if the browser stays on the current one
        QString error;  ///< error that the current page shows; empty if it has accepted the input
    };

    QString create();  ///< creates a signed-out session and returns its cookie
    bool contains(const QString& cookie) const { return sessions_.contains(cookie); }
    bool is_signed_in(const QString& cookie) const;
    QString start_sign_in(const QString& cookie, const PracticeSwitches& switches);  ///< returns the first page's path
    QString email(const QString& cookie) const { return sessions_.value(cookie).email; }

    /// Processes the input of a sign-in page.
    Answer submit(const QString& cookie, const QString& page, const Json& fields, const PracticeSwitches& switches);

    void clear() { sessions_.clear(); }
    const QStringList& sign_ins() const { return sign_ins_; }

private:
    struct Session {
        QString email;
        QStringList remaining_pages;  ///< pages that the user must still complete; empty after signing in
    };

    QHash<QString, Session> sessions_;
    QStringList sign_ins_;
};
