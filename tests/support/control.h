#pragma once

#include "support/wait.h"

#include <QAbstractButton>
#include <QTest>

#include <stdexcept>

/// The control of that kind with that text or accessible name, as soon as it is shown and has a size: a click on one
/// without goes nowhere. It may lie outside the scrolled view. One that never comes fails the test with its name.
template <typename Control = QAbstractButton>
Control& control(const QWidget& inside, const QString& name) {
    Control* found = nullptr;
    const auto is_there = [&] {
        for (Control* const candidate : inside.findChildren<Control*>()) {
            const QString text = candidate->property("text").toString().trimmed();
            const bool is_meant = candidate->accessibleName() == name || text == name;
            if (!found && is_meant && candidate->isVisible() && !candidate->size().isEmpty()) found = candidate;
        }
        return found != nullptr;
    };
    if (!wait_for(is_there)) throw std::runtime_error("Nobody can see " + name.toStdString());
    return *found;
}

inline void click(const QWidget& inside, const QString& button) {
    QTest::mouseClick(&control(inside, button), Qt::LeftButton);
}
