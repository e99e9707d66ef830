#pragma once

#include <QLockFile>

/// Keeps the user's data to one running program: a second one would overwrite the first one's cards at its end.
class DataFolderLock {
public:
    DataFolderLock();

    /// Waits up to 20 seconds for a program that is closing; one whose window is open gives false at once.
    bool take();
    void window_closes() { window_.unlock(); }

private:
    QLockFile window_;  ///< held while the window is open
    QLockFile data_;    ///< held until the process has gone
};
