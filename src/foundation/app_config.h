#pragma once

#include <QColor>
#include <QLatin1StringView>
#include <QString>

/// The dark theme: named colors, the font family and the shadow color.
struct AppConfig {
    static constexpr QLatin1StringView PRIMARY_COLOR{"#6366F1"};
    static constexpr QLatin1StringView PRIMARY_LIGHT{"#818CF8"};
    static constexpr QLatin1StringView DARK_ONE{"#0F0F14"};
    static constexpr QLatin1StringView DARK_TWO{"#1A1B26"};
    static constexpr QLatin1StringView DARK_THREE{"#24253A"};
    static constexpr QLatin1StringView DARK_FOUR{"#2E2F48"};
    static constexpr QLatin1StringView LIGHT_ONE{"#FAFAFA"};
    static constexpr QLatin1StringView LIGHT_TWO{"#FFFFFF"};
    static constexpr QLatin1StringView TEXT_COLOR{"#E4E4E7"};
    static constexpr QLatin1StringView SUBTLE_TEXT_COLOR{"#9CA3AF"};
    static constexpr QLatin1StringView SUCCESS_COLOR{"#10B981"};
    static constexpr QLatin1StringView DANGER_COLOR{"#EF4444"};
    static constexpr QLatin1StringView DANGER_LIGHT{"#F87171"};
    static constexpr QLatin1StringView WARNING_COLOR{"#F59E0B"};
    static constexpr QLatin1StringView INFO_COLOR{"#3B82F6"};
    static constexpr QLatin1StringView BUTTON_CANCEL_BG{"#374151"};
    static constexpr QLatin1StringView BUTTON_CANCEL_HOVER{"#4B5563"};
    static constexpr QLatin1StringView BORDER_COLOR{"#3F3F56"};
    static constexpr QLatin1StringView BORDER_HOVER_COLOR{"#5B5B7E"};
    static constexpr QLatin1StringView BORDER_ALT_COLOR{"#4A4A65"};
    static constexpr QLatin1StringView BACKGROUND_DIALOG{"#1E1F2E"};
    static constexpr QLatin1StringView BACKGROUND_INPUT{"#2A2B40"};
    static constexpr QLatin1StringView BACKGROUND_INPUT_FOCUS{"#33344A"};
    static constexpr QLatin1StringView BACKGROUND_TAB{"#252638"};
    static constexpr QLatin1StringView BUTTON_BG{"#3B3C56"};
    static constexpr QLatin1StringView BUTTON_HOVER_BG{"#4A4B68"};
    static constexpr QLatin1StringView PRIMARY_ALT_COLOR{"#7C3AED"};
    static constexpr QLatin1StringView BUTTON_SECONDARY_BG{"#374151"};
    static constexpr QLatin1StringView BUTTON_SECONDARY_HOVER{"#4B5563"};
    static constexpr QLatin1StringView ACTION_BUTTON_HOVER_BG{"#52536F"};
    static constexpr QLatin1StringView DEFAULT_BG_COLOR{"#0A0A0F"};
    static constexpr QLatin1StringView LABEL_COLOR{"#CBD5E1"};
    static constexpr QLatin1StringView LABEL_ALT_COLOR{"#E2E8F0"};
    static constexpr QLatin1StringView ICON_DELETE_COLOR{"#DC2626"};
    static constexpr QLatin1StringView ICON_AMAZON_COLOR{"#FF9900"};
    static constexpr QLatin1StringView ACTION_BTN_DISABLED_BG{"#27283A"};
    static constexpr QLatin1StringView ACTION_BTN_DISABLED__HOVER{"#1F2030"};  // NOLINT(bugprone-reserved-identifier)
    static constexpr QLatin1StringView COLOR_WHITE_GRAY{"#F1F5F9"};
    static constexpr QLatin1StringView COLOR_MEDIUM_GRAY{"#94A3B8"};
    static constexpr QLatin1StringView COLOR_DARK_GRAY{"#1E293B"};
    static constexpr QLatin1StringView SUCCESS_COLOR_DARK{"#059669"};
    static constexpr QLatin1StringView DANGER_COLOR_DARK{"#B91C1C"};
    static constexpr QRgb SHADOW_COLOR = qRgba(0, 0, 0, 80);

    static const QString& PRIMARY_FONT();

    /// Replaces each "@NAME" in a style sheet with the theme's value of that name, such as "@DARK_TWO" or
    /// "@PRIMARY_FONT". Throws std::logic_error if the name is unknown or SHADOW_COLOR.
    static QString style(QStringView sheet);
};
