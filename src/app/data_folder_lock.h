#pragma once

#include <QLockFile>

/// Lock that lets only one instance of the program use the data folder. Two instances could overwrite each other's
/// changes.
class DataFolderLock {
public:
    DataFolderLock();

    /// Waits up to 20 seconds for another instance that is closing, but returns false at once if its window is still
    /// open. Returns true without a lock if the lock files can't be created.
    bool acquire();
    void release_window_lock() { window_.unlock(); }

private:
    QLockFile window_;  ///< shows other instances that a window is open; held until the window starts closing
    QLockFile data_;    ///< protects the files in the data folder; held until this object is destroyed
};
