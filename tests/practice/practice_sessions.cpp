#include "practice_sessions.h"
#include "practice_site.h"

#include <QUuid>

using namespace Qt::StringLiterals;

namespace {

const QString email_page = u"/signin"_s;
const QString password_page = u"/signin/password"_s;
const QString continue_page = u"/signin/continue-shopping"_s;
const QString code_page = u"/signin/code"_s;

QString text(const Json& fields, const char* name) { return json::to_text(fields.value(name, Json())); }

/// Returns why the input of a sign-in page is rejected, or an empty string if it is valid.
QString input_error(const QString& page, const Json& fields, const PracticeSwitches& switches) {
    if (page == email_page && text(fields, "email") != PracticeSite::EMAIL)
        return u"We can't find an account with that email address."_s;
    if (page == password_page && (switches.refuse_sign_in || text(fields, "password") != PracticeSite::PASSWORD))
        return u"Your password is incorrect."_s;
    if (page == password_page && switches.asks_for_characters && text(fields, "characters").isEmpty())
        return u"Enter your password again, and the characters in the picture."_s;
    if (page == code_page && text(fields, "code").isEmpty()) return u"Enter the code we sent you."_s;
    return {};
}

QStringList pages_after_email(const PracticeSwitches& switches) {
    QStringList pages{password_page};
    if (switches.continue_shopping_page) pages.append(continue_page);
    if (switches.code_page) pages.append(code_page);
    return pages;
}

}  // namespace

QString PracticeSessions::create() {
    const QString cookie = QUuid::createUuid().toString(QUuid::Id128);
    sessions_.insert(cookie, {{}, {email_page}});
    return cookie;
}

bool PracticeSessions::is_signed_in(const QString& cookie) const {
    const auto session = sessions_.find(cookie);
    return session != sessions_.end() && session->remaining_pages.isEmpty();
}

QString PracticeSessions::start_sign_in(const QString& cookie, const PracticeSwitches& switches) {
    if (switches.asks_for_email) return email_page;
    sessions_.insert(cookie, {PracticeSite::EMAIL, pages_after_email(switches)});
    return password_page;
}

PracticeSessions::Answer PracticeSessions::submit(const QString& cookie, const QString& page, const Json& fields,
                                                  const PracticeSwitches& switches) {
    const auto session = sessions_.find(cookie);
    if (session == sessions_.end()) return {email_page, {}};
    // If the user has gone back to an earlier page, signing in starts again with the email.
    if (page != email_page && session->remaining_pages.value(0) != page) return {email_page, {}};
    if (const QString error = input_error(page, fields, switches); !error.isEmpty()) return {{}, error};

    if (page == email_page) {
        session->email = text(fields, "email");
        session->remaining_pages = QStringList{page} + pages_after_email(switches);
    }
    session->remaining_pages.removeFirst();
    if (!session->remaining_pages.isEmpty()) return {session->remaining_pages.first(), {}};
    sign_ins_.append(session->email);
    return {switches.offer_page ? u"/signin/offer"_s : u"/"_s, {}};
}
