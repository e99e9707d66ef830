#pragma once

#include <QPropertyAnimation>
#include <QWidget>

/// Panel that expands and collapses with an animation. The content always has its full height and is clipped by the
/// panel, so that it isn't squeezed. The panel is as wide as its parent.
class SlidingPanel : public QWidget {
    Q_OBJECT

public:
    SlidingPanel();  ///< creates a collapsed panel without content

    void set_content(QWidget* content);
    bool is_open() const { return slide_.endValue().toInt() > 0; }  ///< true while opening, false while closing
    void open();
    void close();

    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

private:
    int full_width() const;
    void place_content();
    void slide(int from, int to);
    void finish();

    QWidget* content_ = nullptr;
    QPropertyAnimation slide_;
};
