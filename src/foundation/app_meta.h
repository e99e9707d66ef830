#pragma once

#include <QLatin1StringView>
#include <QString>

class QCoreApplication;

/// Who the program is: names, version and the texts made of them.
struct AppMeta {
    static constexpr QLatin1StringView NAME_ZELVOR{"Vantrelle"};
    static constexpr QLatin1StringView NAME_DIVAV{"Loomwright"};
    static constexpr QLatin1StringView NAME_BOTH{"Vantrelle Loomwright"};
    static const QLatin1StringView VERSION;  ///< as the top CMakeLists.txt defines it
    static constexpr QLatin1StringView ORGANIZATION{"MORVEDAN Tobiel"};

    static QString window_title();
    static void setup_application(QCoreApplication& app);
};
