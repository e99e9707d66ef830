#pragma once

#include <QLayout>

/// Layout that places items from left to right, each at its size hint, and wraps them to new rows.
class FlowLayout : public QLayout {
    Q_OBJECT

public:
    /// The margin only increases the minimum size. A spacing of -1 stands for the style's default.
    explicit FlowLayout(QWidget* parent = nullptr, int margin = -1, int h_spacing = -1, int v_spacing = -1);
    ~FlowLayout() override;

    void addItem(QLayoutItem* item) override;
    int count() const override { return int(item_list_.size()); }
    QLayoutItem* itemAt(int index) const override;
    QLayoutItem* takeAt(int index) override;
    Qt::Orientations expandingDirections() const override { return {}; }
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override;
    void setGeometry(const QRect& rect) override;
    QSize sizeHint() const override { return minimumSize(); }
    QSize minimumSize() const override;

private:
    int do_layout(const QRect& rect, bool test_only) const;

    QList<QLayoutItem*> item_list_;
    int h_spacing_;
    int v_spacing_;
};
