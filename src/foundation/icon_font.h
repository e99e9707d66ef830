#pragma once

#include <QFont>
#include <QIcon>
#include <QRawFont>
#include <QString>

#include <optional>

/// One icon of the icon font, such as "fa5s.check". Colour texts are compared exactly.
struct IconRequest {
    QString name;
    QString color = {};                       ///< empty: the theme's text colour
    std::optional<double> scale_factor = {};  ///< makes the icon larger or smaller in its box
    std::optional<int> font_size = {};        ///< in pixels, in place of the size that follows from the box

    bool operator==(const IconRequest&) const = default;
};

size_t qHash(const IconRequest& request, size_t seed = 0) noexcept;

/// Draws the glyphs of the icon font as icons: sharp at every scale and never outside their box.
class IconFont {
public:
    IconFont();

    /// Throws std::invalid_argument when the font has no icon of this name or the colour is none.
    QIcon icon(const IconRequest& request) const;

    /// For an icon written as a text, which takes its colour from a style sheet as other texts do.
    QFont text_font() const { return QFont(family_); }
    static QString text(const QString& name);

private:
    QPainterPath outline(const QString& name) const;

    QRawFont solid_;
    QRawFont brands_;
    QString family_;
};
