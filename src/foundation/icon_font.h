#pragma once

#include <QFont>
#include <QIcon>
#include <QRawFont>
#include <QString>

#include <optional>

/// Name, color and size of an icon. Colors are compared as text: "#fff" doesn't equal "white".
struct IconRequest {
    QString name;                             ///< such as "fa5s.check"
    QString color = {};                       ///< such as "#fff"; if empty, the theme's text color
    std::optional<double> scale_factor = {};  ///< factor by which the icon is enlarged; 1 if not set
    std::optional<int> font_size = {};        ///< size in logical pixels; if not set, depends on the space available

    bool operator==(const IconRequest&) const = default;
};

size_t qHash(const IconRequest& request, size_t seed = 0) noexcept;

/// Icon font whose glyphs are drawn as icons, at the display's full resolution and never cut off.
class IconFont {
public:
    IconFont();

    /// Returns the requested icon. Throws std::invalid_argument if its name is unknown or its color is invalid.
    QIcon icon(const IconRequest& request) const;

    /// Returns a font for widgets that show an icon as their text, in their text color. It lacks the brand icons, whose
    /// names start with "fa5b.".
    QFont text_font() const { return QFont(family_); }
    static QString text(const QString& name);  ///< the icon's character in its font

private:
    QPainterPath outline(const QString& name) const;

    QRawFont solid_;
    QRawFont brands_;
    QString family_;
};
