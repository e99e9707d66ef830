#pragma once

#include "widgets/button.h"

#include <QFrame>

class QLabel;

/// Row of controls for all selected cards. They copy texts to other languages, or reset the cards' edit mode: the next
/// upload then creates new designs instead of editing the existing ones.
class BulkCopyBar : public QFrame {
    Q_OBJECT

public:
    explicit BulkCopyBar(QWidget* parent = nullptr);

    Button* const bulk_copy_btn;
    Button* const bulk_reset_edit_btn;

signals:
    void copy_requested(int source, int destination);
    void reset_requested();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    QLabel* const caption_;
};
