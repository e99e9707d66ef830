#include "store/database/pending_changes.h"

#include "foundation/debug_log.h"
#include "store/database/store_tables.h"

#include <QUuid>

using namespace Qt::StringLiterals;

namespace {

QList<StoreChanges> parse_changes(const Json& file) {
    QList<StoreChanges> changes;
    for (const Json& each : file.at("changes")) changes.append(StoreChanges::from_json(each));
    return changes;
}

/// Returns whether a newer version of the program has written the pending changes, judging by their format version.
bool is_newer(const Json& file) {
    const Json format = file.value("format", Json());
    return format.is_number_integer() && format > store_tables::FORMAT;
}

}  // namespace

QString pending_changes_path(const QString& store_path) { return store_path + u".waiting"_s; }

PendingChanges::PendingChanges(const QString& store_path) : file_(pending_changes_path(store_path)) {}

void PendingChanges::read() {
    if (is_read_) return;
    const std::optional<Json> file = json::read_object(file_);
    if (file_.read_failed()) throw StoreLocked("Another program is using " + file_.path().toStdString());
    if (file && is_newer(*file)) throw NewerStore();
    is_read_ = true;
    try {
        if (file) changes_ = parse_changes(*file);
        if (file) store_state_ = QByteArray::fromHex(json::to_text(file->value("store_state", Json())).toLatin1());
    } catch (const std::exception& error) {
        // Treats the file as damaged. Doesn't rethrow the error, since the store itself can still be read.
        file_.mark_damaged(QString::fromUtf8(error.what()));
    }
    has_loss_ = file_.is_damaged();
}

bool PendingChanges::add(const StoreChanges& changes, const QByteArray& store_state, QString& problem) {
    if (changes.is_empty()) return true;
    try {
        read();
    } catch (const StoreUnavailable& error) {
        problem = QString::fromUtf8(error.what());
        return false;
    }
    const QList<StoreChanges> before = changes_;
    if (changes_.isEmpty()) store_state_ = store_state;
    if (changes_.isEmpty() || !changes_.last().merge(changes)) changes_.append(changes);
    // The store skips batches with the ID of a batch that it has already applied. A batch therefore needs a new ID
    // whenever changes are added to it.
    changes_.last().batch_id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    if (write(problem)) return true;
    changes_ = before;
    return false;
}

bool PendingChanges::write(QString& problem) {
    Json list = Json::array();
    for (const StoreChanges& each : changes_) list.push_back(each.to_json());
    const Json file = {
        {"format", store_tables::FORMAT}, {"changes", list}, {"store_state", store_state_.toHex().toStdString()}};
    const bool is_written = file_.write(json::dump_indented(file), &problem);
    files::make_private(file_.path());
    return is_written;
}

void PendingChanges::apply_to(DatabaseManager& store) {
    read();
    if (changes_.isEmpty() && !file_.is_damaged()) return;
    if (!changes_.isEmpty()) store.apply_pending(changes_, store_state_);
    log_debug(u"PendingChanges: applied to the store"_s);
    changes_.clear();
    if (!file_.remove()) log_warning(u"%1 could not be deleted. It will not be used again."_s.arg(file_.path()));
}
