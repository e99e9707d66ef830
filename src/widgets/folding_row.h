#pragma once

#include <QFrame>

class Button;
class QBoxLayout;

/// Row with two groups of widgets. If it is too narrow, button texts that don't fit are hidden; later entries of
/// `hideable_texts` get the space first. If that isn't enough, the second group moves below the first.
class FoldingRow : public QFrame {
public:
    using Buttons = QList<Button*>;  ///< buttons whose texts are hidden together

    FoldingRow(QLayout* first, QLayout* second, int spacing, const QList<Buttons>& hideable_texts = {});

    QSize minimumSizeHint() const override;

    bool has_room_for_texts() const;  ///< whether both groups fit side by side with all button texts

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
    const QList<Buttons> hideable_texts_;
};
