#pragma once

#include <QLabel>

class ColorButton;

/// Grid of color swatches. It is a single Tab stop; the arrow keys move between the swatches.
class ColorGrid : public QWidget {
    Q_OBJECT

public:
    ColorGrid(const QStringList& colors, int side, int spacing);

    void show_chosen(const QStringList& colors);

    /// Returns a label with the numbers of selected and unselected colors.
    QLabel* stats_label() const { return stats_label_; }

signals:
    /// Emitted when the user clicks a swatch, which already shows its new state.
    void clicked(const QString& color, bool is_selected);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    QList<ColorButton*> swatches_;
    QLabel* stats_label_;
};
