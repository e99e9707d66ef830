#pragma once

#include "widgets/flow_layout.h"

/// Layout that fills the width with rows of equally wide items. It uses as few rows as the items' minimum widths and
/// `max_per_row` allow, and distributes the items evenly among them.
class EvenRows : public FlowLayout {
public:
    EvenRows(int spacing, int max_per_row);

    int heightForWidth(int width) const override;
    void setGeometry(const QRect& rect) override;

private:
    struct Row {
        QList<QLayoutItem*> items;
        int height;
    };
    QList<Row> rows(int width) const;

    int spacing_;
    int max_per_row_;
};
