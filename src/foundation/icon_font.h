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

/// Icon font whose glyphs are drawn as icons that are sharp at every display scale and never cut off.
class IconFont {
public:
    IconFont();

    /// Returns the requested icon. Throws std::invalid_argument if its name is unknown or its color is invalid.
    QIcon icon(const IconRequest& request) const;

    /// Returns the icon font, for widgets that show an icon as their text. The widget's style sheet sets the icon's
    /// color.
    QFont text_font() const { return QFont(family_); }
    static QString text(const QString& name);  ///< character that text_font() shows as the icon called `name`

private:
    QPainterPath outline(const QString& name) const;

    QRawFont solid_;
    QRawFont brands_;
    QString family_;
};
