#pragma once

#include <QString>

class QAbstractSpinBox;

/// Prepares a box that holds a number: the number counts once it is typed to its end.
void set_up_number_box(QAbstractSpinBox& box, const QString& look, const QString& accessible_name);
