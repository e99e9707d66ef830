#pragma once

#include <qtestspontaneevent.h>
#include <QApplication>
#include <QWheelEvent>
#include <QWidget>

/// One notch towards the user over the middle of the widget, as it comes from the window system.
inline void turn_wheel(QWidget& widget) {
    const QPointF middle = widget.mapTo(widget.window(), widget.rect().center());
    QWheelEvent event(middle, widget.window()->mapToGlobal(middle), {}, QPoint(0, -120), Qt::NoButton, Qt::NoModifier,
                      Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&event);
    qApp->notify(widget.window()->windowHandle(), &event);
}
