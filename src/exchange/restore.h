#pragma once

#include "exchange/backup.h"
#include "store/database/known_submissions.h"

#include <QSettings>

#include <functional>

/// Puts what a backup holds in the place of the user's present data: all that is whole, or nothing.
namespace restore {

/// Gives restored settings what this computer doesn't take from a backup.
using AdaptSettings = std::function<void(QSettings& restored)>;

/// What became of the chosen items. Only the whole ones are exchanged.
struct Unpacked {
    QList<BackupItem> whole;
    QList<BackupItem> missing;
    QList<BackupItem> damaged;
    QList<BackupItem> newer;  ///< made by a newer version of the program, whose format this one doesn't know
};

/// Unpacks the chosen items beside the present ones and checks them; these stay as they are. Throws a TaskFailure when
/// there is no whole one.
Unpacked unpack(const QString& archive, const QList<BackupItem>& items, const AdaptSettings& adapt,
                const TaskControl& control);

/// The unpacked listings learn what the present ones know of the marketplace: a backup brings back texts, not what was
/// online then. `unsaved` is what the present file lacks; nobody may have that open. Throws a TaskFailure, and
/// then nothing is left to be exchanged.
void keep_online_facts(const OnlineFacts& unsaved);

/// Exchanges the present items for those that were unpacked. Nobody may have one of them open. Throws a TaskFailure
/// after everything is again as it was.
void exchange();

/// To be called before anything reads the user's data: an exchange in which the program ended is undone. Throws a
/// TaskFailure when that cannot be done.
void undo_interrupted_exchange();

/// Deletes what nobody needs any more. It can be large; other restores may go on meanwhile.
void remove_leftovers();

}  // namespace restore
