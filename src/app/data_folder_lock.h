#pragma once

#include <QLockFile>

/// Lock that lets only one instance of the program use the data folder. Two instances could overwrite each other's
/// changes.
class DataFolderLock {
public:
    DataFolderLock();

    /// Acquires the lock. Waits up to 20 seconds for another instance that is closing, but returns false at once if the
    /// window of another instance is open.
    bool acquire();
    void release_window_lock() { window_.unlock(); }

private:
    QLockFile window_;  ///< shows other instances that a window is open; held until the window starts closing
    QLockFile data_;    ///< protects the files in the data folder; held until the process ends
};
