#include "foundation/regexp_jit.h"
#include "foundation/task_pools.h"
#include "support/test_home.h"

#include <QGuiApplication>

#include <gmock/gmock.h>

int main(int argc, char* argv[]) {
    disable_regexp_jit();
    const TestHome home;
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleMock(&argc, argv);
    QGuiApplication app(argc, argv);
    const int result = RUN_ALL_TESTS();
    pools::request_shutdown();
    pools::wait_for_all(5000);  // tasks must end before the objects that they use are destroyed
    return result;
}
