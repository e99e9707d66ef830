/*
 * Runs `make_practice_home()` under a `QGuiApplication`, which reads the platform variable when
 * constructed, and turns an exception into a message and a failing exit code.
 */
#include "practice/home/practice_home.h"

#include <QGuiApplication>

#include <cstdio>

int main(int argc, char* argv[]) {
    qputenv("QT_QPA_PLATFORM", "offscreen");  // drawing images needs no screen
    const QGuiApplication app(argc, argv);
    try {
        make_practice_home();
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return EXIT_FAILURE;
    }
}
