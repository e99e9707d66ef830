#include "widgets/color_swatch.h"

#include "foundation/app_config.h"

QIcon color_swatch(const QString& css) {
    const QColor color(css);
    QPixmap pixmap(18, 18);
    pixmap.fill(color.isValid() ? color : QColor(AppConfig::DEFAULT_BG_COLOR));
    QIcon icon(pixmap);
    icon.addPixmap(pixmap, QIcon::Selected);  // otherwise, Qt would tint the color in selected entries
    return icon;
}
