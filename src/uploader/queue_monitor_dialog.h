#pragma once

#include "uploader/queue_model.h"

#include <QDialog>
#include <QPoint>
#include <QRect>

class QFrame;
class QHBoxLayout;
class QLabel;
class QPushButton;
class QTableView;

/// Window with the running and waiting cards, in which waiting cards can be removed from the queue.
class QueueMonitorDialog : public QDialog {
    Q_OBJECT

public:
    explicit QueueMonitorDialog(QWidget* parent = nullptr);

    void refresh(const QueueOverview& overview);

signals:
    void remove_requested(Card* card);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    QFrame* create_header();
    QFrame* create_content();
    void create_table();
    QHBoxLayout* create_summary();
    void toggle_maximize();
    void add_buttons_in_view();
    void apply_styles();

    QueueModel model_;
    QTableView* table_ = nullptr;
    QLabel* empty_label_ = nullptr;
    QLabel* total_cards_label_ = nullptr;
    QLabel* success_count_label_ = nullptr;
    QLabel* failed_count_label_ = nullptr;
    QLabel* other_counts_label_ = nullptr;
    QLabel* total_count_label_ = nullptr;
    QPushButton* maximize_btn_ = nullptr;
    QRect normal_geometry_;
};
