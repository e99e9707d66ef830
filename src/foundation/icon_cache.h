#pragma once

#include "foundation/icon_font.h"

#include <QIcon>
#include <QPixmap>
#include <QSize>
#include <QString>

/// Shared icons of the program, each built only once. For the GUI thread only.
class IconCache {
public:
    /// Loads the icon font and builds all icons that were registered with register_preload(). Call this after creating
    /// the application object.
    static void initialize();

    /// Registers an icon that initialize() builds in advance. If `size` isn't empty, initialize() also creates a pixmap
    /// of that size.
    static void register_preload(const IconRequest& request, QSize size = {});

    static QIcon get_cached_icon(const IconRequest& request);
    static QPixmap get_cached_icon(const IconRequest& request, QSize size);
    static QFont text_font();  ///< font for widgets that show an icon as their text; see IconFont::text_font()
};

/// Returns a shared icon and builds it on first use. Call on the GUI thread, after IconCache::initialize(). Throws
/// std::invalid_argument if the icon's name is unknown or its color is invalid.
QIcon get_cached_icon(const QString& name, const QString& color = {});
QIcon get_cached_icon(const IconRequest& request);
QPixmap get_cached_icon(const IconRequest& request, QSize size);
