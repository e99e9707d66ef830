#pragma once

#include "widgets/flow_layout.h"

/// Layout for a row of controls of different heights, which are centered vertically. Controls that don't fit wrap to
/// the next line.
class RowLayout : public FlowLayout {
public:
    /// With `first`, the first control is a heading. The others are right-aligned on the same line, or placed below the
    /// heading if the line is too narrow.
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
