/*
 * Paints shadows on the container itself, beneath its direct child frames, and skips those outside
 * the area to repaint.
 */
#include "widgets/shadowed_column.h"

#include "widgets/effects.h"

#include <QFrame>
#include <QPaintEvent>
#include <QPainter>

void ShadowedColumn::paintEvent(QPaintEvent* event) {
    constexpr int BLUR = 20;
    QPainter painter(this);
    for (const QObject* const child : children()) {
        const auto* const frame = qobject_cast<const QFrame*>(child);
        if (!frame || frame->testAttribute(Qt::WA_TransparentForMouseEvents)) continue;  // a hint isn't a panel
        const QRect shadow = frame->geometry().translated(0, 5);
        // The blur widens the test by 20 pixels per side, since a shadow can need repainting where
        // its panel doesn't.
        if (event->rect().intersects(shadow.adjusted(-BLUR, -BLUR, BLUR, BLUR))) paint_shadow(painter, shadow, BLUR);
    }
}
