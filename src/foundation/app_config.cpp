/*
 * Fills in the theme's values in a style sheet, where each is written as "@" followed by its name.
 * style() walks through the sheet once, copies the text between placeholders unchanged, and gets
 * each name from name_at(). It looks the name up in THEME, except for the font, which comes from a
 * function. An unknown name throws instead of leaving a broken style.
 */
#include "foundation/app_config.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

using Entry = std::pair<QLatin1StringView, QLatin1StringView>;

// Names are listed without "@" and may consist only of capital letters and underscores, because
// name_at() stops at any other character: an entry with a digit in its name could not be found.
// The order doesn't matter for the lookup, as long as each name is unique.
constexpr std::array THEME{
    Entry{QLatin1StringView("PRIMARY_COLOR"), AppConfig::PRIMARY_COLOR},
    Entry{QLatin1StringView("PRIMARY_LIGHT"), AppConfig::PRIMARY_LIGHT},
    Entry{QLatin1StringView("DARK_ONE"), AppConfig::DARK_ONE},
    Entry{QLatin1StringView("DARK_TWO"), AppConfig::DARK_TWO},
    Entry{QLatin1StringView("DARK_THREE"), AppConfig::DARK_THREE},
    Entry{QLatin1StringView("DARK_FOUR"), AppConfig::DARK_FOUR},
    Entry{QLatin1StringView("LIGHT_ONE"), AppConfig::LIGHT_ONE},
    Entry{QLatin1StringView("LIGHT_TWO"), AppConfig::LIGHT_TWO},
    Entry{QLatin1StringView("TEXT_COLOR"), AppConfig::TEXT_COLOR},
    Entry{QLatin1StringView("SUBTLE_TEXT_COLOR"), AppConfig::SUBTLE_TEXT_COLOR},
    Entry{QLatin1StringView("SUCCESS_COLOR"), AppConfig::SUCCESS_COLOR},
    Entry{QLatin1StringView("DANGER_COLOR"), AppConfig::DANGER_COLOR},
    Entry{QLatin1StringView("DANGER_LIGHT"), AppConfig::DANGER_LIGHT},
    Entry{QLatin1StringView("WARNING_COLOR"), AppConfig::WARNING_COLOR},
    Entry{QLatin1StringView("INFO_COLOR"), AppConfig::INFO_COLOR},
    Entry{QLatin1StringView("BUTTON_CANCEL_BG"), AppConfig::BUTTON_CANCEL_BG},
    Entry{QLatin1StringView("BUTTON_CANCEL_HOVER"), AppConfig::BUTTON_CANCEL_HOVER},
    Entry{QLatin1StringView("BORDER_COLOR"), AppConfig::BORDER_COLOR},
    Entry{QLatin1StringView("BORDER_HOVER_COLOR"), AppConfig::BORDER_HOVER_COLOR},
    Entry{QLatin1StringView("BORDER_ALT_COLOR"), AppConfig::BORDER_ALT_COLOR},
    Entry{QLatin1StringView("BACKGROUND_DIALOG"), AppConfig::BACKGROUND_DIALOG},
    Entry{QLatin1StringView("BACKGROUND_INPUT"), AppConfig::BACKGROUND_INPUT},
    Entry{QLatin1StringView("BACKGROUND_INPUT_FOCUS"), AppConfig::BACKGROUND_INPUT_FOCUS},
    Entry{QLatin1StringView("BACKGROUND_TAB"), AppConfig::BACKGROUND_TAB},
    Entry{QLatin1StringView("BUTTON_BG"), AppConfig::BUTTON_BG},
    Entry{QLatin1StringView("BUTTON_HOVER_BG"), AppConfig::BUTTON_HOVER_BG},
    Entry{QLatin1StringView("PRIMARY_ALT_COLOR"), AppConfig::PRIMARY_ALT_COLOR},
    Entry{QLatin1StringView("BUTTON_SECONDARY_BG"), AppConfig::BUTTON_SECONDARY_BG},
    Entry{QLatin1StringView("BUTTON_SECONDARY_HOVER"), AppConfig::BUTTON_SECONDARY_HOVER},
    Entry{QLatin1StringView("ACTION_BUTTON_HOVER_BG"), AppConfig::ACTION_BUTTON_HOVER_BG},
    Entry{QLatin1StringView("DEFAULT_BG_COLOR"), AppConfig::DEFAULT_BG_COLOR},
    Entry{QLatin1StringView("LABEL_COLOR"), AppConfig::LABEL_COLOR},
    Entry{QLatin1StringView("LABEL_ALT_COLOR"), AppConfig::LABEL_ALT_COLOR},
    Entry{QLatin1StringView("ICON_DELETE_COLOR"), AppConfig::ICON_DELETE_COLOR},
    Entry{QLatin1StringView("ICON_AMAZON_COLOR"), AppConfig::ICON_AMAZON_COLOR},
    Entry{QLatin1StringView("ACTION_BTN_DISABLED_BG"), AppConfig::ACTION_BTN_DISABLED_BG},
    Entry{QLatin1StringView("ACTION_BTN_DISABLED__HOVER"), AppConfig::ACTION_BTN_DISABLED__HOVER},
    Entry{QLatin1StringView("COLOR_WHITE_GRAY"), AppConfig::COLOR_WHITE_GRAY},
    Entry{QLatin1StringView("COLOR_MEDIUM_GRAY"), AppConfig::COLOR_MEDIUM_GRAY},
    Entry{QLatin1StringView("COLOR_DARK_GRAY"), AppConfig::COLOR_DARK_GRAY},
    Entry{QLatin1StringView("SUCCESS_COLOR_DARK"), AppConfig::SUCCESS_COLOR_DARK},
    Entry{QLatin1StringView("DANGER_COLOR_DARK"), AppConfig::DANGER_COLOR_DARK},
};

// Takes the longest run of capital letters and underscores, so a name that begins with another,
// such as DANGER_COLOR_DARK, isn't mistaken for DANGER_COLOR. The result is empty if no such
// character follows, also at the end of the sheet.
QStringView name_at(QStringView sheet, qsizetype start) {
    qsizetype end = start;
    while (end < sheet.size() && (sheet[end] == u'_' || (sheet[end] >= u'A' && sheet[end] <= u'Z'))) ++end;
    return sheet.sliced(start, end - start);
}

}  // namespace

QString AppConfig::style(QStringView sheet) {
    QString result;
    result.reserve(sheet.size());
    // Everything before this position has been copied or replaced. In "color: @DARK_ONE;" the "@"
    // is at 7 and the name has 8 characters, so this becomes 16, the position of the semicolon.
    qsizetype done = 0;
    // Searches the original sheet and not the result, so an "@" inside an inserted value would not
    // be expanded again.
    for (qsizetype at = sheet.indexOf(u'@'); at >= 0; at = sheet.indexOf(u'@', done)) {
        const QStringView name = name_at(sheet, at + 1);
        result += sheet.sliced(done, at - done);
        done = at + 1 + name.size();
        // Handled before the lookup because PRIMARY_FONT() is called at run time, while the table
        // contains only compile-time constants.
        if (name == u"PRIMARY_FONT") {
            result += PRIMARY_FONT();
            continue;
        }
        const auto entry = std::ranges::find_if(THEME, [name](const Entry& known) { return name == known.first; });
        // Also applies to an "@" with no name after it, such as in "@media", because the empty
        // name matches no entry. A sheet therefore can't contain a literal "@".
        if (entry == THEME.end()) throw std::logic_error("No theme value is called @" + name.toString().toStdString());
        result += entry->second;
    }
    // Adds the text after the last placeholder, or the whole sheet if there was none.
    result += sheet.sliced(done);
    return result;
}
