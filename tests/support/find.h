#pragma once

#include <QWidget>

#include <stdexcept>

/// Returns the descendant widget with this type and object name. Throws if there is none.
template <typename Widget>
Widget& find(const QWidget& parent, const char* object_name) {
    auto* found = parent.findChild<Widget*>(QString::fromLatin1(object_name));
    if (!found) throw std::runtime_error(std::string("No widget is named ") + object_name);
    return *found;
}
