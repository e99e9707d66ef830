#pragma once

class QWidget;

/// Makes a button ignore the second click of a double click. After the first click, the second one could have another
/// effect: Run may have become Pause, or the next item's Remove button may be under the pointer.
void ignore_double_click(QWidget* button);
