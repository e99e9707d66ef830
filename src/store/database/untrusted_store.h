#pragma once

#include <QString>

/// Copies the listings and past submissions from an untrusted card store, such as one in a backup, into a new store.
/// Doesn't copy anything else, because it could be malicious: a unique index, for example, can make each saved listing
/// replace all others. Throws a TaskFailure: TaskError::Content if the untrusted store's tables are damaged or
/// incomplete, otherwise TaskError::File.
void copy_untrusted_listings(const QString& untrusted, const QString& fresh);
