#pragma once

#include "foundation/ordered_map.h"

/// Named background colors of card thumbnails. Records and settings store only the name.
struct ThumbnailColorManager {
    static const OrderedMap<QString>& COLORS();  ///< colors as "#rrggbb", by name

    static QStringList color_names();
    static bool has_color(QStringView name);
    static QString resolve_css(QStringView name);  ///< the color as "#rrggbb"; null if the name is unknown
};
