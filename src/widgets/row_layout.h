#pragma once

#include "widgets/flow_layout.h"

/// A line of controls of different heights, centred on one another. What doesn't fit goes on below.
class RowLayout : public FlowLayout {
public:
    /// The others stand at the right edge beside a heading, or below it when one line can't hold all.
    enum class Heading { none, first };

    explicit RowLayout(int spacing, Heading heading = Heading::none);

    int heightForWidth(int width) const override;
    void setGeometry(const QRect& rect) override;

private:
    struct Line {
        int first;
        int end;
        QSize size;
    };

    bool fits(int width) const;
    QList<Line> lines(int width) const;

    int spacing_;
    Heading heading_;
};
