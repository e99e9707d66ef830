#pragma once

#include "foundation/json.h"

#include <QHash>
#include <QString>
#include <QStringList>

struct PracticeSwitches;

/// Who is signed in, by the cookie of the browser, and how far the others are on their way through the sign-in pages.
class PracticeSessions {
public:
    struct Answer {
        QString next;   ///< the page that follows; empty when the browser stays where it is
        QString error;  ///< what the page tells the user then
    };

    QString open();  ///< a new cookie, not signed in
    bool knows(const QString& cookie) const { return sessions_.contains(cookie); }
    bool is_signed_in(const QString& cookie) const;
    QString first_page(const QString& cookie, const PracticeSwitches& switches);  ///< of the sign-in pages
    QString email(const QString& cookie) const { return sessions_.value(cookie).email; }

    /// What the user entered on one of the sign-in pages.
    Answer enter(const QString& cookie, const QString& page, const Json& fields, const PracticeSwitches& switches);

    void close_all() { sessions_.clear(); }
    const QStringList& sign_ins() const { return sign_ins_; }

private:
    struct Session {
        QString email;
        QStringList pages_ahead;  ///< the sign-in pages still to pass; none: signed in
    };

    QHash<QString, Session> sessions_;
    QStringList sign_ins_;
};
