#pragma once

#include <QTemporaryDir>

/// A home folder of its own for this test process, so that no test sees the user's data or another test's.
/// Create it before anything asks for a path.
class TestHome {
public:
    TestHome();

private:
    QTemporaryDir folder_;
};
