#include "uploader/queue_monitor_dialog.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "widgets/button.h"
#include "widgets/full_text_tooltip_delegate.h"
#include "widgets/window_drag.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QScrollBar>
#include <QTableView>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const QString MAXIMIZE = u"fa5s.window-maximize"_s;
const QString RESTORE = u"fa5s.window-restore"_s;

QLabel* create_label(const QString& text, const QString& object_name) {
    auto* const label = new QLabel(text);
    label->setObjectName(object_name);
    return label;
}

QFrame* create_frame(const QString& object_name) {
    auto* const frame = new QFrame;
    frame->setObjectName(object_name);
    return frame;
}

QPushButton* create_title_button(const QString& glyph, const QString& object_name, const QString& name) {
    QPushButton* const button = make_button({.glyph = glyph, .object_name = object_name});
    button->setAccessibleName(name);
    button->setFixedSize(32, 32);
    return button;
}

}  // namespace

QueueMonitorDialog::QueueMonitorDialog(QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::FramelessWindowHint | Qt::Tool) {
    setObjectName(u"QueueMonitorDialog"_s);
    setWindowTitle(u"Automation Queue"_s);
    setAttribute(Qt::WA_TranslucentBackground);
    resize(700, 420);
    setMinimumWidth(520);

    QFrame* const frame = create_frame(u"QueueDialogFrame"_s);
    auto* const column = new QVBoxLayout(frame);
    column->setContentsMargins(24, 24, 24, 24);
    column->setSpacing(16);
    column->addWidget(create_header());
    column->addWidget(create_content(), 1);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(frame);
    make_draggable(*this);
    apply_styles();
    refresh({});
}

QFrame* QueueMonitorDialog::create_header() {
    QFrame* const header = create_frame(u"QueueDialogHeader"_s);
    auto* const row = new QHBoxLayout(header);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(12);

    QLabel* const icon = create_label({}, u"QueueDialogIcon"_s);
    icon->setPixmap(get_cached_icon({u"fa5s.list"_s, AppConfig::PRIMARY_LIGHT}, QSize(22, 22)));
    auto* const titles = new QVBoxLayout;
    titles->setSpacing(2);
    titles->addWidget(create_label(u"Automation Queue"_s, u"QueueDialogTitle"_s));
    QLabel* const subtitle = create_label(u"Cards are processed in order. Remove queued listings before they begin."_s,
                                          u"QueueDialogSubtitle"_s);
    subtitle->setWordWrap(true);
    titles->addWidget(subtitle);

    maximize_btn_ = create_title_button(MAXIMIZE, u"QueueDialogMaximizeButton"_s, u"Maximize or restore"_s);
    connect(maximize_btn_, &QPushButton::clicked, this, &QueueMonitorDialog::toggle_maximize);
    auto* const close_btn = create_title_button(u"fa5s.times"_s, u"QueueDialogCloseButton"_s, u"Close"_s);
    connect(close_btn, &QPushButton::clicked, this, &QDialog::close);
    row->addWidget(icon);
    row->addLayout(titles, 1);
    row->addWidget(maximize_btn_);
    row->addWidget(close_btn);
    return header;
}

QFrame* QueueMonitorDialog::create_content() {
    QFrame* const content = create_frame(u"QueueDialogContent"_s);
    auto* const column = new QVBoxLayout(content);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(12);
    create_table();
    column->addWidget(table_, 1);
    empty_label_ = create_label(u"No listings are queued."_s, u"QueueDialogEmptyState"_s);
    empty_label_->setAlignment(Qt::AlignCenter);
    column->addWidget(empty_label_, 1);
    column->addLayout(create_summary());
    return content;
}

void QueueMonitorDialog::create_table() {
    table_ = new QTableView;
    table_->setObjectName(u"QueueMonitorTable"_s);
    table_->setModel(&model_);
    table_->setItemDelegate(new FullTextTooltipDelegate(table_));
    table_->setSelectionMode(QAbstractItemView::NoSelection);
    table_->setFocusPolicy(Qt::NoFocus);
    table_->setMouseTracking(true);
    table_->verticalHeader()->hide();
    table_->verticalHeader()->setDefaultSectionSize(42);

    QHeaderView& header = *table_->horizontalHeader();
    header.setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    header.setResizeContentsPrecision(0);  // measures only the visible rows, since the queue may be long
    header.setSectionResizeMode(QHeaderView::ResizeToContents);
    header.setSectionResizeMode(QueueModel::Listing, QHeaderView::Stretch);
    header.setSectionResizeMode(QueueModel::Markets, QHeaderView::Stretch);
    header.setSectionResizeMode(QueueModel::Status, QHeaderView::Fixed);
    header.setSectionResizeMode(QueueModel::Action, QHeaderView::Fixed);
    header.resizeSection(QueueModel::Status, 110);
    header.resizeSection(QueueModel::Action, 120);

    table_->viewport()->installEventFilter(this);
    connect(table_, &QTableView::entered, this,
            [this](const QModelIndex& index) { model_.highlight_row(index.row()); });
    connect(table_->verticalScrollBar(), &QScrollBar::valueChanged, this, &QueueMonitorDialog::add_buttons_in_view);
}

QHBoxLayout* QueueMonitorDialog::create_summary() {
    auto* const row = new QHBoxLayout;
    row->setSpacing(12);
    total_cards_label_ = create_label({}, u"QueueDialogTotalCount"_s);
    success_count_label_ = create_label({}, u"QueueDialogSuccessCount"_s);
    failed_count_label_ = create_label({}, u"QueueDialogFailedCount"_s);
    other_counts_label_ = create_label({}, u"QueueDialogTotalCount"_s);
    total_count_label_ = create_label({}, u"QueueDialogTotalCount"_s);
    for (QLabel* const label : {total_cards_label_, success_count_label_, failed_count_label_, other_counts_label_})
        row->addWidget(label);
    row->addStretch(1);
    row->addWidget(total_count_label_);
    return row;
}

void QueueMonitorDialog::refresh(const QueueOverview& overview) {
    model_.set_rows(overview.rows);
    table_->setVisible(!overview.rows.isEmpty());
    empty_label_->setVisible(overview.rows.isEmpty());
    const QueueTally& tally = overview.tally;
    total_cards_label_->setText(u"Total: %1"_s.arg(tally.total()));
    success_count_label_->setText(u"Success: %1"_s.arg(tally.count(CardStatus::Success)));
    failed_count_label_->setText(u"Failed: %1"_s.arg(tally.count(CardStatus::Failed)));
    QStringList others;
    for (const CardStatus::Kind kind : {CardStatus::Unconfirmed, CardStatus::Skipped, CardStatus::Cancelled})
        if (const int count = tally.count(kind); count > 0)
            others.append(u"%1: %2"_s.arg(CardStatus(kind).text()).arg(count));
    other_counts_label_->setText(others.join(u"   "_s));
    total_count_label_->setText(u"Listings Left: %1"_s.arg(overview.rows.size()));
    add_buttons_in_view();
}

/// Adds the Remove buttons of the visible rows only: creating hundreds at once would freeze the window.
void QueueMonitorDialog::add_buttons_in_view() {
    const int rows = model_.rowCount();
    const int last_in_view = table_->rowAt(table_->viewport()->height() - 1);
    const int end = last_in_view < 0 ? rows : last_in_view + 1;
    for (int row = std::max(table_->rowAt(0), 0); row < end; ++row) {
        const QModelIndex cell = model_.index(row, QueueModel::Action);
        if (model_.row(row).is_running || table_->indexWidget(cell)) continue;
        QPushButton* const button =
            make_button({.text = u"Remove"_s, .object_name = u"DangerButton"_s, .ignores_double_click = true});
        connect(button, &QPushButton::clicked, this, [this, card = model_.row(row).card] {
            if (card) emit remove_requested(card);
        });
        table_->setIndexWidget(cell, button);
    }
}

// --- Window events ---------------------------------------------------------------------------------------------------

bool QueueMonitorDialog::eventFilter(QObject* watched, QEvent* event) {
    if (watched == table_->viewport() && event->type() == QEvent::Leave) model_.highlight_row(-1);
    if (watched == table_->viewport() && event->type() == QEvent::Resize) add_buttons_in_view();
    return QDialog::eventFilter(watched, event);
}

void QueueMonitorDialog::toggle_maximize() {
    if (isMaximized()) {
        showNormal();
        setGeometry(normal_geometry_);
    } else {
        normal_geometry_ = geometry();
        showMaximized();
    }
}

void QueueMonitorDialog::changeEvent(QEvent* event) {
    if (event->type() == QEvent::WindowStateChange) set_glyph(*maximize_btn_, isMaximized() ? RESTORE : MAXIMIZE);
    QDialog::changeEvent(event);
}

void QueueMonitorDialog::apply_styles() {
    setStyleSheet(
        AppConfig::style(uR"(
        #QueueMonitorDialog { background-color: transparent; font-family: "@PRIMARY_FONT"; }
        #QueueDialogFrame { background-color: @DARK_TWO; border-radius: 22px; border: 1px solid @DARK_THREE; }
        #QueueDialogHeader { background-color: transparent; }
        #QueueDialogIcon { background: rgba(99, 102, 241, 0.15); border-radius: 16px; padding: 10px; }
        #QueueDialogTitle { color: @LIGHT_TWO; font-size: 16px; font-weight: 600; }
        #QueueDialogSubtitle { color: @SUBTLE_TEXT_COLOR; font-size: 12px; }
        #QueueDialogEmptyState { color: @SUBTLE_TEXT_COLOR; font-size: 12px; padding: 16px; border-radius: 14px;
                                 background-color: @DARK_THREE; border: 1px dashed @DARK_FOUR; }
        #QueueDialogContent { background-color: @DARK_ONE; border-radius: 18px; border: 1px solid @DARK_THREE;
                              padding: 16px; }
        #QueueMonitorTable { background-color: transparent; color: @TEXT_COLOR; gridline-color: @DARK_THREE;
                             border: none; }
        #QueueMonitorTable::item { border: none; padding: 0 8px; }
        QHeaderView::section { background-color: @DARK_THREE; color: @LABEL_COLOR; border: none; padding: 8px 10px;
                               font-size: 11px; font-weight: 600; }
        #QueueDialogTotalCount { color: @SUBTLE_TEXT_COLOR; font-size: 12px; font-weight: 500; padding-top: 4px; }
        #QueueDialogSuccessCount { color: @SUCCESS_COLOR; font-size: 12px; font-weight: 500; padding-top: 4px; }
        #QueueDialogFailedCount { color: @DANGER_COLOR; font-size: 12px; font-weight: 500; padding-top: 4px; }
        #DangerButton { background-color: @DANGER_COLOR; color: @LIGHT_TWO; border: none; border-radius: 6px;
                        margin: 7px 0; padding: 6px 12px; font-weight: 600; }
        #DangerButton:hover { background-color: #D63A3A; }
        #QueueDialogMaximizeButton, #QueueDialogCloseButton {
            background-color: transparent; color: @SUBTLE_TEXT_COLOR; border-radius: 16px;
            border: 1px solid @DARK_THREE; font-size: 14px; padding: 0; }
        #QueueDialogMaximizeButton:hover { color: @LIGHT_TWO; border-color: @PRIMARY_LIGHT;
                                           background-color: rgba(99, 102, 241, 0.2); }
        #QueueDialogCloseButton:hover { color: @LIGHT_TWO; border-color: @DANGER_COLOR;
                                        background-color: @DANGER_COLOR; }
    )"));
}
