#pragma once

#include "foundation/icon_font.h"

#include <QIcon>
#include <QPixmap>
#include <QSize>
#include <QString>

/// The program's icons, each built once and shared. GUI thread only.
class IconCache {
public:
    /// Attaches the icon font and builds every icon registered so far. Call it once the application object exists.
    static void initialize();

    /// Has initialize() build an icon, and its pixmap when a size is given. May be called before any window exists.
    static void register_preload(const IconRequest& request, QSize size = {});

    static QIcon get_cached_icon(const IconRequest& request);
    static QPixmap get_cached_icon(const IconRequest& request, QSize size);
    static QFont text_font();  ///< in which IconFont::text() shows as an icon
};

/// The icon of a request, built once and shared. GUI thread only, after IconCache::initialize().
/// An unknown name throws: it is an error of the program.
QIcon get_cached_icon(const QString& name, const QString& color = {});
QIcon get_cached_icon(const IconRequest& request);
QPixmap get_cached_icon(const IconRequest& request, QSize size);
