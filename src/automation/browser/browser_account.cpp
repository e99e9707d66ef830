/*
 * Stores a hash of an email address in the Chrome profile and later compares another address with
 * it; a file that can't be opened counts as no difference.
 */
#include "automation/browser/browser_account.h"

#include "foundation/app_paths.h"
#include "foundation/debug_log.h"
#include "foundation/files.h"

#include <QCryptographicHash>
#include <QFile>

using namespace Qt::StringLiterals;

namespace {

QString account_path() { return AppPaths::CHROME_PROFILE() + u"/signed-in-account"_s; }

// Trimming and lowercasing come before hashing, so " ABC" and "abc" give the same value.
QByteArray fingerprint(const QString& email) {
    return QCryptographicHash::hash(email.trimmed().toLower().toUtf8(), QCryptographicHash::Sha256).toHex();
}

}  // namespace

namespace browser_account {

void remember(const QString& email) {
    QString reason;
    if (!files::write_atomically(account_path(), fingerprint(email), &reason))
        log_warning(u"Could not store which account the browser uses: "_s + reason);
}

bool is_different(const QString& email) {
    QFile file(account_path());
    return file.open(QIODevice::ReadOnly) && file.readAll() != fingerprint(email);
}

}  // namespace browser_account
