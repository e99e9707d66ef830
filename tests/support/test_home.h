#pragma once

#include <QTemporaryDir>

/// A home folder of its own for this test process, so that no test sees the user's data or another test's.
/// Its name is one that people have, with a blank and with letters beyond any single code page. Create it before
/// anything asks for a path.
class TestHome {
public:
    TestHome();

private:
    QTemporaryDir folder_;
};
