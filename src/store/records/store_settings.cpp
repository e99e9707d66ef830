/*
 * Reads the default thumbnail color and turns unknown names into a null string.
 */
#include "store/records/store_settings.h"

#include "catalog/thumbnail_colors.h"

QString default_thumbnail_color(const QSettings& settings) {
    const QString name = DEFAULT_THUMBNAIL_BG_COLOR.read(settings).trimmed();
    return ThumbnailColorManager::has_color(name) ? name : QString();
}
