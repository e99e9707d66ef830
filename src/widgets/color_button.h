#pragma once

#include <QAbstractButton>

/// Small square of one color, or of the two colors of a two-colored product. A checkable button shows a check mark
/// while it is checked.
class ColorButton : public QAbstractButton {
    Q_OBJECT

public:
    explicit ColorButton(int side, const QStringList& colors = {});

    void set_colors(const QStringList& colors);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QList<QColor> colors_;
};
