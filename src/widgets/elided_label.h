#pragma once

#include <QLabel>

/// One line that never makes its row wider: what doesn't fit ends in "…" and is whole in the tooltip.
class ElidedLabel : public QLabel {
    Q_OBJECT

public:
    explicit ElidedLabel(QWidget* parent = nullptr);

    void show_text(const QString& text, const QString& note = {});  ///< the note is for the tooltip only

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QString fitting_text() const;
    void update_tooltip();

    QString note_;
};
