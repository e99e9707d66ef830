#pragma once

#include <QScrollArea>

/// Scroll area with the products' price cards, inside a Settings tab that can scroll as well. When the user scrolls
/// down with the mouse wheel, the tab scrolls to its end first, so that this area becomes completely visible.
class PriceScrollArea : public QScrollArea {
    Q_OBJECT

public:
    explicit PriceScrollArea(QWidget* cards);

protected:
    void wheelEvent(QWheelEvent* event) override;
};
