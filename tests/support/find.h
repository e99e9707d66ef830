#pragma once

#include <QWidget>

#include <stdexcept>

/// The widget of that kind and object name inside another one; a missing one fails the test with its name.
template <typename Widget>
Widget& find(const QWidget& inside, const char* object_name) {
    auto* found = inside.findChild<Widget*>(QString::fromLatin1(object_name));
    if (!found) throw std::runtime_error(std::string("There is no ") + object_name);
    return *found;
}
