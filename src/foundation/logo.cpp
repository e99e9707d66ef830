#include "foundation/logo.h"

#include <QGuiApplication>

using namespace Qt::StringLiterals;

namespace {

/// The pixmap is never destroyed, because Qt doesn't allow that once the application object is gone.
const QPixmap& full_size() {
    static const auto* const pixmap = new QPixmap(u":/logo/logo.png"_s);
    return *pixmap;
}

}  // namespace

QPixmap AppLogo::get(int size) {
    const double ratio = qGuiApp->devicePixelRatio();
    const int pixels = qRound(size * ratio);
    QPixmap logo = full_size().scaled(pixels, pixels, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    logo.setDevicePixelRatio(ratio);
    return logo;
}

QIcon AppLogo::icon(int size) { return QIcon(get(size)); }
