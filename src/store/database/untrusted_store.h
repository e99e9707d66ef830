#pragma once

#include <QString>

/// Copies the listings, and the traces of earlier ones, out of a card store that anybody may have made, such as one in
/// a backup, into a new store of the program's own. Nothing else of it comes along: an index, for one, can let each
/// saved listing replace all others. Throws a TaskFailure, of the kind Content when the strange store is to blame.
void copy_strange_listings(const QString& strange, const QString& fresh);
