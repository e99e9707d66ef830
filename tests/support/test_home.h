#pragma once

#include <QTemporaryDir>

/// Temporary home folder for this test process, which isolates it from the user's data and from other tests. Its name
/// contains spaces and characters that no single code page covers. Create it before any path is read.
class TestHome {
public:
    TestHome();

private:
    QTemporaryDir folder_;
};
