#pragma once

#include <QFrame>

class QBoxLayout;

/// Two groups of widgets side by side, or one below the other where the width does not hold both.
class FoldingRow : public QFrame {
public:
    FoldingRow(QLayout* first, QLayout* second, int spacing);

    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent* event) override;

private:
    void fold();
    int margins_width() const;

    QBoxLayout* const row_;
    QLayout* const first_;
    QLayout* const second_;
};
