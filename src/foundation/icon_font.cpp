#include "foundation/icon_font.h"

#include "foundation/app_config.h"

#include <QColor>
#include <QFile>
#include <QFontDatabase>
#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <string_view>

using namespace Qt::StringLiterals;

namespace {

struct NamedGlyph {
    std::string_view name;
    char32_t code;
};

constexpr NamedGlyph GLYPHS[] = {
#include "icon_names.inc"
};
static_assert(std::ranges::is_sorted(GLYPHS, {}, &NamedGlyph::name));

/// Font size for loading the outlines. Equals the font's units per em, so that their coordinates are not scaled.
constexpr int EM = 512;
/// Font size of an icon relative to the height of the box in which it is drawn. The remaining space lets icons that are
/// slightly wider than high fit without being shrunk.
constexpr double GLYPH_TO_BOX_RATIO = 0.875;
constexpr double DISABLED_OPACITY = 0.35;

const QString SOLID = u":/icon-font/fa-solid-900.ttf"_s;
const QString BRANDS = u":/icon-font/fa-brands-400.ttf"_s;

QRawFont load(const QString& file_name) {
    QFile file(file_name);
    if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error("The icon font is missing from the program.");
    QRawFont font(file.readAll(), EM, QFont::PreferNoHinting);
    if (!font.isValid()) throw std::runtime_error("The icon font could not be read.");
    return font;
}

std::invalid_argument invalid_request(const char* problem, const QString& text) {
    return std::invalid_argument(std::string(problem) + text.toStdString());
}

bool is_brand(const QString& name) { return name.startsWith(u"fa5b."); }

char32_t find_code(const QString& name) {
    if (!is_brand(name) && !name.startsWith(u"fa5s.") && !name.startsWith(u"fa6s."))
        throw invalid_request("Unknown icon font: ", name);
    const std::string glyph = name.sliced(5).toStdString();
    const auto* known = std::ranges::lower_bound(GLYPHS, std::string_view(glyph), {}, &NamedGlyph::name);
    if (known == std::end(GLYPHS) || known->name != glyph) throw invalid_request("The icon font has no icon ", name);
    return known->code;
}

/// Returns a size close to `size` at which small icons look sharp, or `size` if there is none. The icons are designed
/// on a grid of 16 pixels with strokes two pixels wide, so their edges fall on whole pixels if the size is a multiple
/// of 8. At other multiples of 4, many edges still do.
double sharp_size(double size) {
    for (const int step : {8, 4}) {
        const double sharp = std::round(size / step) * step;
        if (std::abs(sharp - size) <= size / 7) return sharp;
    }
    return size;
}

/// Returns the offset that centers an outline in its box, rounded to whole pixels unless that would clip the outline.
double centering_offset(double start, double end, double box) {
    return std::clamp(std::round((box - start - end) / 2), -start, std::max(-start, box - end));
}

class GlyphIcon : public QIconEngine {
public:
    GlyphIcon(const QPainterPath& outline, const QColor& color, const IconRequest& request)
        : outline_(outline), ink_(outline_.boundingRect()), color_(color), request_(request) {}

    QIconEngine* clone() const override { return new GlyphIcon(*this); }

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
        const double ratio = painter->device()->devicePixelRatio();
        painter->save();
        painter->translate(rect.topLeft());
        painter->scale(1 / ratio, 1 / ratio);
        draw(*painter, QSize(int(rect.width() * ratio), int(rect.height() * ratio)), mode, ratio);
        painter->restore();
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        return scaledPixmap(size, mode, state, 1);
    }

    QPixmap scaledPixmap(const QSize& size, QIcon::Mode mode, QIcon::State, qreal ratio) override {
        QPixmap pixmap(size);
        if (pixmap.isNull()) return pixmap;
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        draw(painter, size, mode, ratio);
        return pixmap;
    }

private:
    double glyph_size(double box_height) const {
        const double factor = request_.scale_factor.value_or(1);
        return request_.font_size ? *request_.font_size * factor : sharp_size(box_height * GLYPH_TO_BOX_RATIO * factor);
    }

    /// Draws the icon into a box measured in device pixels. `ratio` is the number of device pixels per logical pixel.
    void draw(QPainter& painter, const QSize& box, QIcon::Mode mode, double ratio) const {
        if (box.isEmpty()) return;
        const double size = glyph_size(box.height() / ratio) * ratio;
        const double scale = std::min({size / EM, box.width() / ink_.width(), box.height() / ink_.height()});
        painter.setRenderHint(QPainter::Antialiasing);
        if (mode == QIcon::Disabled) painter.setOpacity(painter.opacity() * DISABLED_OPACITY);
        painter.translate(centering_offset(ink_.left() * scale, ink_.right() * scale, box.width()),
                          centering_offset(ink_.top() * scale, ink_.bottom() * scale, box.height()));
        painter.scale(scale, scale);
        painter.fillPath(outline_, color_);
    }

    QPainterPath outline_;
    QRectF ink_;
    QColor color_;
    IconRequest request_;
};

}  // namespace

size_t qHash(const IconRequest& request, size_t seed) noexcept {
    return qHashMulti(seed, request.name, request.color, request.scale_factor.value_or(0),
                      request.font_size.value_or(0));
}

IconFont::IconFont()
    : solid_(load(SOLID)),
      brands_(load(BRANDS)),
      family_(QFontDatabase::applicationFontFamilies(QFontDatabase::addApplicationFont(SOLID)).value(0)) {}

QString IconFont::text(const QString& name) {
    const char32_t code = find_code(name);
    return QString::fromUcs4(&code, 1);
}

QIcon IconFont::icon(const IconRequest& request) const {
    const QColor color(request.color.isEmpty() ? QString(AppConfig::TEXT_COLOR) : request.color);
    if (!color.isValid()) throw invalid_request("Invalid icon color: ", request.color);
    return QIcon(new GlyphIcon(outline(request.name), color, request));
}

QPainterPath IconFont::outline(const QString& name) const {
    const QRawFont& font = is_brand(name) ? brands_ : solid_;
    const QList<quint32> indexes = font.glyphIndexesForString(text(name));
    if (indexes.isEmpty() || indexes.first() == 0) throw invalid_request("The icon font has no icon ", name);
    QPainterPath path = font.pathForGlyph(indexes.first());
    path.setFillRule(Qt::WindingFill);
    return path;
}
