#include "store/database/pending_changes.h"

#include "foundation/debug_log.h"
#include "store/database/store_tables.h"

#include <QUuid>

using namespace Qt::StringLiterals;

namespace {

QList<StoreChanges> changes_in(const Json& file) {
    QList<StoreChanges> changes;
    for (const Json& each : file.at("changes")) changes.append(StoreChanges::from_json(each));
    return changes;
}

/// Changes have the format of the store that they are for.
bool is_newer(const Json& file) {
    const Json format = file.value("format", Json());
    return format.is_number_integer() && format > store_tables::FORMAT;
}

}  // namespace

QString waiting_changes_file(const QString& store_path) { return store_path + u".waiting"_s; }

WaitingChanges::WaitingChanges(const QString& store_path) : file_(waiting_changes_file(store_path)) {}

void WaitingChanges::read() {
    if (is_read_) return;
    const std::optional<Json> file = json::read_object(file_);
    if (file_.is_unread()) throw StoreLocked("Another program is using " + file_.path().toStdString());
    if (file && is_newer(*file)) throw NewerStore();
    is_read_ = true;
    try {
        if (file) changes_ = changes_in(*file);
        if (file) store_state_ = QByteArray::fromHex(json::to_text(file->value("store_state", Json())).toLatin1());
    } catch (const std::exception& error) {
        file_.mark_damaged(QString::fromUtf8(error.what()));  // which must not keep the others from being read
    }
    was_lost_ = file_.is_damaged();
}

bool WaitingChanges::keep(const StoreChanges& changes, const QByteArray& store_state, QString& problem) {
    if (changes.is_empty()) return true;
    try {
        read();
    } catch (const StoreRefused& refusal) {
        problem = QString::fromUtf8(refusal.what());
        return false;
    }
    const QList<StoreChanges> before = changes_;
    if (changes_.isEmpty()) store_state_ = store_state;
    if (changes_.isEmpty() || !changes_.last().take_in(changes)) changes_.append(changes);
    // The others keep theirs: they may be in the store already, beside a file that could not be deleted.
    changes_.last().mark = QUuid::createUuid().toString(QUuid::WithoutBraces);
    if (write(problem)) return true;
    changes_ = before;
    return false;
}

bool WaitingChanges::write(QString& problem) {
    Json list = Json::array();
    for (const StoreChanges& each : changes_) list.push_back(each.to_json());
    const Json file = {
        {"format", store_tables::FORMAT}, {"changes", list}, {"store_state", store_state_.toHex().toStdString()}};
    const bool is_written = file_.write(json::dump_file(file), &problem);
    files::make_private(file_.path());
    return is_written;
}

void WaitingChanges::move_into(DatabaseManager& store) {
    read();
    if (changes_.isEmpty() && !file_.is_damaged()) return;
    if (!changes_.isEmpty()) store.write_once(changes_, store_state_);
    log_debug(u"WaitingChanges: what waited came into the store"_s);
    changes_.clear();
    if (!file_.remove()) log_warning(u"%1 cannot be deleted. It will not be used again."_s.arg(file_.path()));
}
