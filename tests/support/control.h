#pragma once

#include "support/wait.h"

#include <QAbstractButton>
#include <QAbstractSpinBox>
#include <QLineEdit>
#include <QTest>

#include <stdexcept>

/// Finds a control of that kind by its text or accessible name. Null if there is none, or if it is hidden or has no
/// size: a click on it would go nowhere. It may lie outside the scrolled view.
template <typename Control = QAbstractButton>
Control* find_control(const QWidget& inside, const QString& name) {
    for (Control* const control : inside.findChildren<Control*>()) {
        const bool is_input = qobject_cast<QLineEdit*>(control) || qobject_cast<QAbstractSpinBox*>(control);
        const QString text = is_input ? QString() : control->property("text").toString().trimmed();
        const bool has_name = control->accessibleName() == name || text == name;
        if (has_name && control->isVisible() && !control->size().isEmpty()) return control;
    }
    return nullptr;
}

/// Waits for such a control. One that never appears fails the test with its name; use find_control() where none may be.
template <typename Control = QAbstractButton>
Control& control(const QWidget& inside, const QString& name) {
    Control* found = nullptr;
    const auto is_there = [&] {
        found = find_control<Control>(inside, name);
        return found != nullptr;
    };
    if (!wait_for(is_there)) throw std::runtime_error("Nobody can see " + name.toStdString());
    return *found;
}

inline void click(const QWidget& inside, const QString& button) {
    QTest::mouseClick(&control(inside, button), Qt::LeftButton);
}
