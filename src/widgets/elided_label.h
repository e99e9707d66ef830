#pragma once

#include <QLabel>

/// Single-line label that can shrink. A text that doesn't fit ends in "…", and the tooltip shows it in full.
class ElidedLabel : public QLabel {
    Q_OBJECT

public:
    explicit ElidedLabel(QWidget* parent = nullptr);

    void show_text(const QString& text, const QString& note = {});   ///< the note appears only in the tooltip
    void show_summary(const QString& summary, const QString& text);  ///< the tooltip shows only the text

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QString fitting_text() const;
    void update_tooltip();

    QString note_;
    bool is_summary_ = false;  ///< whether the label only summarizes the note
};
