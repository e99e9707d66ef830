#include "foundation/icon_cache.h"
#include "foundation/task_pools.h"
#include "support/test_home.h"

#include <QApplication>

#include <gmock/gmock.h>

int main(int argc, char* argv[]) {
    const TestHome home;
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleMock(&argc, argv);
    QApplication app(argc, argv);
    IconCache::initialize();
    const int result = RUN_ALL_TESTS();
    pools::request_shutdown();
    pools::wait_for_all(5000);  // tasks must end before the objects that they use are destroyed
    return result;
}
