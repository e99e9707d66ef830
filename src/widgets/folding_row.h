#pragma once

#include <QFrame>

class Button;
class QBoxLayout;

/// Two groups of widgets side by side, or one below the other where the width does not hold both. Before that, buttons
/// may lose their texts, those that need them least first.
class FoldingRow : public QFrame {
public:
    using Buttons = QList<Button*>;  ///< that lose their texts together

    FoldingRow(QLayout* first, QLayout* second, int spacing, const QList<Buttons>& may_lose_texts = {});

    QSize minimumSizeHint() const override;

    bool has_room_for_texts() const;  ///< whether no button has to lose its text

protected:
    bool event(QEvent* event) override;

private:
    void fold();
    int margins_width() const;
    int width_without_texts(const QLayout& group) const;
    int width_needed(bool with_texts) const;

    QBoxLayout* const row_;
    QLayout* const first_;
    QLayout* const second_;
    const QList<Buttons> may_lose_texts_;
};
