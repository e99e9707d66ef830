#pragma once

#include <QString>
#include <QThreadPool>

#include <functional>
#include <stop_token>

/// The program's own pools. Qt's global pool stays free: Qt's image code needs it itself.
/// They are never destroyed: a pool's destructor would wait for a hanging task for ever.
namespace pools {

QThreadPool& automation();  ///< one thread, automation workers only
QThreadPool& store();       ///< one thread, the card store only
QThreadPool& tasks();       ///< one thread, everything else in the order of submission
QThreadPool& deepl();       ///< the same for this one service: neither waits while the other's service is silent
QThreadPool& files();  ///< several threads, for what takes long on the disk, and for short requests such as key checks

/// For looks at artworks, which may lie on a network drive that is off. Whoever comes here gets a thread at once: many
/// looks go through folder_of().
QThreadPool& pictures();

/// A place in a pool's queue.
struct Place {
    Place(QThreadPool& wanted, int its_priority = 0) : pool(wanted), priority(its_priority) {}  // NOLINT: mostly a pool

    void start(std::function<void()> task) const;

    QThreadPool& pool;
    int priority;
    QString folder;  ///< among the pictures, the one that the task may have to wait for
};

/// What the user waits for goes first.
inline Place ahead_in(QThreadPool& pool) { return {pool, 1}; }

/// A place among the pictures. A folder that does not answer holds up only its own.
Place folder_of(const QString& picture);

/// Requested once the program shuts down; every blocking request takes it and ends at once.
std::stop_token shutdown_token();
void request_shutdown();

bool all_idle();                      ///< no task runs or waits in any pool
bool wait_for_all(int milliseconds);  ///< at most so long for each pool; false when a task still runs
void clear_waiting();                 ///< drops the tasks that have not begun, but for the store's

}  // namespace pools
