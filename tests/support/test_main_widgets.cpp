#include "foundation/icon_cache.h"
#include "support/test_home.h"

#include <QApplication>

#include <gmock/gmock.h>

int main(int argc, char* argv[]) {
    const TestHome home;
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleMock(&argc, argv);
    QApplication app(argc, argv);
    IconCache::initialize();
    return RUN_ALL_TESTS();
}
