#pragma once

#include <qtestspontaneevent.h>
#include <QApplication>
#include <QWheelEvent>
#include <QWidget>

/// Scrolls down by one wheel notch over the widget's center. The event is sent as if it came from the window system.
inline void turn_wheel(QWidget& widget) {
    const QPointF middle = widget.mapTo(widget.window(), widget.rect().center());
    QWheelEvent event(middle, widget.window()->mapToGlobal(middle), {}, QPoint(0, -120), Qt::NoButton, Qt::NoModifier,
                      Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&event);
    qApp->notify(widget.window()->windowHandle(), &event);
}
