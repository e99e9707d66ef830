#pragma once

#include "widgets/flow_layout.h"

/// Fills the width with rows of equally wide items: in as few rows as the widest one allows, and all rows as full as
/// they can be.
class EvenRows : public FlowLayout {
public:
    EvenRows(int spacing, int most_in_a_row);

    int heightForWidth(int width) const override;
    void setGeometry(const QRect& rect) override;

private:
    struct Row {
        QList<QLayoutItem*> items;
        int height;
    };
    QList<Row> rows(int width) const;

    int spacing_;
    int most_in_a_row_;
};
