#pragma once

#include <QScrollArea>

/// The cards of the products. They scroll inside a page that scrolls, too: going down, the wheel first brings all of
/// the area into view.
class PriceScrollArea : public QScrollArea {
    Q_OBJECT

public:
    explicit PriceScrollArea(QWidget* cards);

protected:
    void wheelEvent(QWheelEvent* event) override;
};
