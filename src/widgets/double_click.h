#pragma once

class QWidget;

/// The second half of a double click does nothing. It would meet what the first has put under the pointer: the next
/// thing to remove, or Pause in the place of Run.
void take_double_click_as_one(QWidget* button);
