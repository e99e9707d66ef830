#include "foundation/icon_cache.h"

#include <QHash>

#include <optional>
#include <stdexcept>
#include <utility>

namespace {

struct CachedIcon {
    QIcon icon;
    QHash<std::pair<int, int>, QPixmap> pixmaps;  ///< keys: width and height in logical pixels
};

struct Cache {
    std::optional<IconFont> font;
    QHash<IconRequest, CachedIcon> icons;
    QList<std::pair<IconRequest, QSize>> preload;
};

/// The cache is never destroyed, because Qt doesn't allow destroying pixmaps once the application object is gone.
Cache& cache() {
    static auto* const instance = new Cache;
    return *instance;
}

const IconFont& font() {
    if (!cache().font)
        throw std::logic_error(
            "The icon font is not initialised. Ensure IconCache::initialize() is called after QApplication is "
            "created.");
    return *cache().font;
}

CachedIcon& entry(const IconRequest& request) {
    auto& icons = cache().icons;
    const auto found = icons.find(request);
    return found != icons.end() ? *found : *icons.insert(request, {font().icon(request), {}});
}

}  // namespace

void IconCache::initialize() {
    Cache& icons = cache();
    if (!icons.font) icons.font.emplace();
    for (const auto& [request, size] : std::as_const(icons.preload)) {
        get_cached_icon(request);
        if (!size.isEmpty()) get_cached_icon(request, size);
    }
}

void IconCache::register_preload(const IconRequest& request, QSize size) { cache().preload.append({request, size}); }

QIcon IconCache::get_cached_icon(const IconRequest& request) { return entry(request).icon; }

QPixmap IconCache::get_cached_icon(const IconRequest& request, QSize size) {
    CachedIcon& cached = entry(request);
    QPixmap& pixmap = cached.pixmaps[{size.width(), size.height()}];
    if (pixmap.isNull()) pixmap = cached.icon.pixmap(size);
    return pixmap;
}

QFont IconCache::text_font() { return font().text_font(); }

QIcon get_cached_icon(const QString& name, const QString& color) { return IconCache::get_cached_icon({name, color}); }
QIcon get_cached_icon(const IconRequest& request) { return IconCache::get_cached_icon(request); }
QPixmap get_cached_icon(const IconRequest& request, QSize size) { return IconCache::get_cached_icon(request, size); }
