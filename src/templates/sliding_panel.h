#pragma once

#include <QPropertyAnimation>
#include <QWidget>

/// Slides its content open and shut. The content keeps its own height meanwhile and is cut off where the panel ends,
/// so that nothing in it is squeezed. It is as wide as its parent.
class SlidingPanel : public QWidget {
    Q_OBJECT

public:
    SlidingPanel();  ///< shut and empty

    void set_content(QWidget* content);
    bool is_open() const { return !isHidden(); }  ///< also while it slides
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
