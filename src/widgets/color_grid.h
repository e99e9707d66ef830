#pragma once

#include <QLabel>

class ColorButton;

/// Swatches to choose colours by. The Tab key halts at one of them; the arrow keys go on to the others.
class ColorGrid : public QWidget {
    Q_OBJECT

public:
    ColorGrid(const QStringList& colors, int side, int spacing);

    void show_chosen(const QStringList& colors);

    /// Says how many are chosen and how many are not.
    QLabel* stats() const { return stats_; }

signals:
    void clicked(const QString& color, bool is_chosen);  ///< by the user, who sees the swatch changed already

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    QList<ColorButton*> swatches_;
    QLabel* stats_;
};
