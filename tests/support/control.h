#pragma once

#include "support/wait.h"

#include <QAbstractButton>
#include <QAbstractSpinBox>
#include <QLineEdit>
#include <QTest>

#include <stdexcept>

/// Finds a control by its text or accessible name. Returns null if no such control exists, or if it can't be clicked
/// because it is hidden or has no size. Controls outside the visible part of a scroll area are found, too.
template <typename Control = QAbstractButton>
Control* find_control(const QWidget& parent, const QString& name) {
    for (Control* const control : parent.findChildren<Control*>()) {
        const bool is_input = qobject_cast<QLineEdit*>(control) || qobject_cast<QAbstractSpinBox*>(control);
        const QString text = is_input ? QString() : control->property("text").toString().trimmed();
        const bool has_name = control->accessibleName() == name || text == name;
        if (has_name && control->isVisible() && !control->size().isEmpty()) return control;
    }
    return nullptr;
}

/// Waits for a control with this text or accessible name. Throws if it doesn't appear; use find_control() if it is
/// optional.
template <typename Control = QAbstractButton>
Control& control(const QWidget& parent, const QString& name) {
    Control* found = nullptr;
    const auto is_there = [&] {
        found = find_control<Control>(parent, name);
        return found != nullptr;
    };
    if (!wait_for(is_there)) throw std::runtime_error("No visible control is named " + name.toStdString());
    return *found;
}

inline void click(const QWidget& parent, const QString& button) {
    QTest::mouseClick(&control(parent, button), Qt::LeftButton);
}
