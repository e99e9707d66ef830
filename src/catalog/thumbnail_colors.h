#pragma once

#include "foundation/ordered_map.h"

/// The named background colours of a card's thumbnail. Records and settings hold the name, only painting asks for
/// the colour.
struct ThumbnailColorManager {
    static const OrderedMap<QString>& COLORS();  ///< name to "#rrggbb"

    static QStringList color_names();
    static bool has_color(QStringView name);
    static QString resolve_css(QStringView name);  ///< null for a name that the table lacks
};
