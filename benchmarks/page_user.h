#pragma once

#include "measure.h"

#include <QPushButton>
#include <QWidget>

#include <functional>
#include <stdexcept>

inline void click(const QWidget& page, const QString& text) {
    for (QPushButton* const button : page.findChildren<QPushButton*>())
        if (button->text() == text || button->accessibleName() == text) return button->click();
    throw std::runtime_error("There is no button " + text.toStdString());
}

/// The longest turn of the event loop, the action's own included, until nothing happens any more.
inline double pause_of(const std::function<void()>& action) {
    QElapsedTimer own;
    own.start();
    action();
    const double first = static_cast<double>(own.nsecsElapsed()) / 1e6;
    QElapsedTimer since;
    since.start();
    return std::max(first, run_until([&] { return since.elapsed() > 1000; }));
}
