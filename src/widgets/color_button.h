#pragma once

#include <QAbstractButton>

/// A small square of one colour, or of the two of a two-coloured product. A checkable one shows a mark while it is
/// chosen.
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
