#pragma once

class QScrollArea;
class QWidget;

/// Returns the innermost scroll area that contains the widget; null if there is none.
QScrollArea* enclosing_scroll_area(const QWidget& widget);
