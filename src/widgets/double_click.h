#pragma once

class QWidget;

/// For buttons that add or remove something: the second half of a double click does nothing. It would remove what has
/// moved up under the pointer meanwhile.
void take_double_click_as_one(QWidget* button);
