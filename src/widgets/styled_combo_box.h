#pragma once

#include <QComboBox>

/// Drop-down list in the program's theme. It styles only the open list and the arrow; the rest of the closed box
/// follows the style sheet of the surrounding widget.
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
