#pragma once

#include <QLatin1StringView>
#include <QString>

class QCoreApplication;

/// The program's names and version, and texts built from them.
struct AppMeta {
    static constexpr QLatin1StringView NAME_ZELVOR{"Vantrelle"};
    static constexpr QLatin1StringView NAME_DIVAV{"Loomwright"};
    static constexpr QLatin1StringView NAME_BOTH{"Vantrelle Loomwright"};
    static const QLatin1StringView VERSION;  ///< set in the top-level CMakeLists.txt
    static constexpr QLatin1StringView ORGANIZATION{"MORVEDAN Tobiel"};

    static QString window_title();
    static void setup_application(QCoreApplication& app);
};
