#include "support/test_home.h"

#include <QGuiApplication>

#include <gmock/gmock.h>

int main(int argc, char* argv[]) {
    const TestHome home;
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleMock(&argc, argv);
    QGuiApplication app(argc, argv);
    return RUN_ALL_TESTS();
}
