#pragma once

#include "widgets/button.h"

#include <QFrame>

class QLabel;

/// The row with what is done to the texts and links of all selected cards.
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
