#pragma once

#include <QLatin1StringView>
#include <QString>

class QCoreApplication;

/// Who the program is: names, version and the texts made of them.
/// The mode "zelv" selects the product's name, "divav" the uploader's, anything else both.
struct AppMeta {
    static constexpr QLatin1StringView NAME_ZELVOR{"Vantrelle"};
    static constexpr QLatin1StringView NAME_DIVAV{"Loomwright"};
    static constexpr QLatin1StringView NAME_BOTH{"Vantrelle Loomwright"};
    static constexpr QLatin1StringView VERSION{"1.9"};
    static constexpr bool IS_BETA = false;
    static constexpr QLatin1StringView ORGANIZATION{"MORVEDAN Tobiel"};

    static QString get_name(QStringView mode = u"both");
    static QString window_title(QStringView page = {}, QStringView mode = u"both");
    static QString welcome_message(QStringView mode = u"both");
    static void setup_application(QCoreApplication& app, QStringView mode = u"both");

private:
    static QString name_with_beta(QStringView mode);
};
