#pragma once

#include "foundation/app_paths.h"
#include "foundation/icon_cache.h"
#include "support/test_home.h"

#include <benchmark/benchmark.h>

#include <QApplication>
#include <QIcon>

/// Runs the registered benchmarks of widgets in a temporary home folder, on the display if there is one.
inline int run_benchmarks(int argc, char* argv[]) {
    const TestHome home;
    if (!qEnvironmentVariableIsSet("DISPLAY")) qputenv("QT_QPA_PLATFORM", "offscreen");
    AppPaths::init_dirs();
    const QApplication app(argc, argv);
    QIcon::setThemeSearchPaths({QStringLiteral(":/icons")});
    IconCache::initialize();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
