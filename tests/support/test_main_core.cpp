#include "foundation/thread_ends.h"
#include "support/test_home.h"

#include <QGuiApplication>

#include <gmock/gmock.h>

int main(int argc, char* argv[]) {
    make_thread_ends_safe();
    const TestHome home;
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleMock(&argc, argv);
    QGuiApplication app(argc, argv);
    return RUN_ALL_TESTS();
}
