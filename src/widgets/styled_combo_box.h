#pragma once

#include <QComboBox>

/// The program's drop-down list, with a rounded panel for its open list. The closed box takes its look from the style
/// sheet around it.
class StyledComboBox : public QComboBox {
    Q_OBJECT

public:
    explicit StyledComboBox(int minimum_width = 150, QWidget* parent = nullptr);
    void showPopup() override;
    void hidePopup() override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void configure_popup_view();
    int width_of_entries() const;
};
