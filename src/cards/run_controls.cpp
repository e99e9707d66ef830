#include "cards/run_controls.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "store/list/status_words.h"
#include "store/records/run_notices.h"
#include "widgets/clickable_frame.h"
#include "widgets/elided_label.h"
#include "widgets/focus.h"
#include "widgets/plain_tooltip.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QProgressBar>

using namespace Qt::StringLiterals;

namespace {
// Height reserved for the status even while it is hidden. Otherwise, all cards below would move when a run starts or
// ends.
constexpr int STATUS_HEIGHT = 24;

struct StatusStyle {
    QString icon;
    QString color;
};

StatusStyle style_of(const Card& card) {
    const bool is_restored = card.is_status_restored();
    switch (card.status().kind()) {
        case CardStatus::Success:
            return {u"fa5s.check-circle"_s, AppConfig::SUCCESS_COLOR};
        case CardStatus::Failed:
            return {u"fa5s.times-circle"_s, AppConfig::DANGER_COLOR};
        case CardStatus::Unconfirmed:
            return {u"fa5s.question-circle"_s, AppConfig::WARNING_COLOR};
        case CardStatus::Cancelled:
            return {u"fa5s.ban"_s, is_restored ? AppConfig::DANGER_COLOR : AppConfig::WARNING_COLOR};
        case CardStatus::Skipped:
            return {u"fa5s.step-forward"_s, AppConfig::SUBTLE_TEXT_COLOR};
        case CardStatus::Queued:
            return {u"fa5s.clock"_s, is_restored ? AppConfig::SUBTLE_TEXT_COLOR : AppConfig::PRIMARY_COLOR};
        case CardStatus::Cancelling:
            return {u"fa5s.hourglass-half"_s, AppConfig::SUBTLE_TEXT_COLOR};
        case CardStatus::Running:
        case CardStatus::None:
            return {u"fa5s.question-circle"_s, AppConfig::TEXT_COLOR};
        case CardStatus::Unknown:
            break;
    }
    return {u"fa5s.question-circle"_s, AppConfig::SUBTLE_TEXT_COLOR};
}

void set_style_sheet(QWidget& widget, const QString& sheet) {
    if (widget.styleSheet() != sheet) widget.setStyleSheet(sheet);  // setting a style sheet is expensive
}

}  // namespace

RunControls::RunControls(QWidget* parent)
    : QFrame(parent),
      run_single_btn(make_button({.object_name = u"PrimaryButton"_s, .ignores_double_click = true})),
      cancel_single_btn(make_button(
          {.text = u" Cancel This Listing"_s, .icon = u"fa5s.stop-circle"_s, .object_name = u"DangerButton"_s})) {
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(4);
    build_status(*row);

    cancel_single_btn->setEnabled(false);
    row->addWidget(make_button_row({run_single_btn, cancel_single_btn}, row->spacing()));
}

void RunControls::build_status(QHBoxLayout& row) {
    automation_icon_label_ = new QLabel;
    automation_icon_label_->hide();  // an empty label would still take up space
    automation_text_label_ = new ElidedLabel;
    automation_text_label_->setObjectName(u"CardStatusLabel"_s);
    automation_text_label_->hide();
    edit_mode_badge_ = new QLabel;
    edit_mode_badge_->setObjectName(u"EditModeBadge"_s);
    edit_mode_badge_->setAlignment(Qt::AlignCenter);
    edit_mode_badge_->hide();
    reason_label_ = new ElidedLabel;
    reason_label_->setObjectName(u"StatusReasonLabel"_s);
    reason_label_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);  // must not shorten the status
    reason_label_->hide();
    automation_progress_bar_ = new QProgressBar;
    automation_progress_bar_->setObjectName(u"AutomationProgressBar"_s);
    automation_progress_bar_->setAccessibleName(u"Automation progress"_s);
    automation_progress_bar_->setTextVisible(false);
    automation_progress_bar_->setRange(0, 100);
    automation_progress_bar_->setFixedHeight(PROGRESS_HEIGHT);
    QSizePolicy size_policy = automation_progress_bar_->sizePolicy();
    size_policy.setRetainSizeWhenHidden(true);
    automation_progress_bar_->setSizePolicy(size_policy);
    automation_progress_bar_->hide();

    auto* const texts = new QHBoxLayout;
    texts->setSpacing(4);
    texts->addStrut(STATUS_HEIGHT);
    texts->addWidget(automation_icon_label_);
    texts->addWidget(automation_text_label_);
    texts->addWidget(edit_mode_badge_);
    texts->addWidget(reason_label_, 1);
    texts->addStretch();
    auto* const column = new QVBoxLayout;
    column->setSpacing(0);  // with spacing, the card's height would change whenever the status is shown or hidden
    column->addSpacing(PROGRESS_HEIGHT);
    column->addLayout(texts);
    column->addWidget(automation_progress_bar_);
    row.addLayout(column, 1);
}

/// Hides the text of the Cancel button and shortens the edit mode badge in a narrow card, which leaves more room for
/// the status. This depends only on the width: the buttons must not move when the status changes, since the user may be
/// about to click.
void RunControls::resizeEvent(QResizeEvent* event) {
    constexpr int MIN_WIDTH_FOR_TEXTS = 590;
    cancel_single_btn->set_text_shown(width() >= MIN_WIDTH_FOR_TEXTS);
    edit_mode_badge_->setText(width() >= MIN_WIDTH_FOR_TEXTS ? u"EDIT MODE"_s : u"EDIT"_s);
    QFrame::resizeEvent(event);
}

void RunControls::show_run(const Card& card) {
    const bool is_running = card.status().kind() == CardStatus::Running;
    automation_progress_bar_->setVisible(is_running);
    automation_progress_bar_->setValue(is_running ? card.progress() : 0);
    const QString text = (is_running ? u"  "_s : QString()) + status_words::line(card);
    const bool has_status = !text.isEmpty();
    const bool has_icon = !is_running && card.status() != CardStatus::None;
    automation_icon_label_->setVisible(has_icon);
    automation_text_label_->setVisible(has_status);
    const QString details = status_words::details(card);
    automation_text_label_->show_text(text, details);
    const StatusStyle style = style_of(card);
    set_style_sheet(*automation_text_label_, u"QLabel { color: %1; }"_s.arg(style.color));
    if (has_icon) automation_icon_label_->setPixmap(get_cached_icon({style.icon, style.color}, QSize(16, 16)));
    const QString reason = status_words::failure_reason(card);
    reason_label_->setVisible(!reason.isEmpty());
    reason_label_->show_summary(reason, details);
    edit_mode_badge_->setVisible(card.is_edit_mode());
    set_plain_tooltip(*edit_mode_badge_, card.design().edit_url);
    show_buttons(card);
}

void RunControls::show_buttons(const Card& card) {
    const auto show = [this](const QString& text, const QString& icon, const QString& tooltip) {
        set_text_and_icon(*run_single_btn, text, icon);
        run_single_btn->setToolTip(tooltip);
    };
    const bool is_edit_mode = card.is_edit_mode();
    const QString text = is_edit_mode ? u" Run Edit Listing"_s : u" Run This Listing"_s;
    const QString icon = is_edit_mode ? u"fa5s.edit"_s : u"fa5s.play"_s;
    switch (card.run_phase()) {
        case Card::RunPhase::Running:
            show(u" Pause Listing"_s, u"fa5s.pause"_s, u"Pause automation for this listing"_s);
            break;
        case Card::RunPhase::Paused:
            show(u" Resume Listing"_s, u"fa5s.play-circle"_s, u"Resume automation for this listing"_s);
            break;
        case Card::RunPhase::AwaitingQueueEnd:
        case Card::RunPhase::Waiting:
            show(text, icon, QString(ALREADY_IN_QUEUE));
            break;
        case Card::RunPhase::Idle:
            show(text, icon,
                 is_edit_mode ? u"Edit existing listing in Divav using the saved link."_s
                              : u"Run automation for this listing"_s);
            break;
    }
    const bool is_blocked =
        card.run_phase() == Card::RunPhase::AwaitingQueueEnd || card.run_phase() == Card::RunPhase::Waiting;
    set_enabled(*run_single_btn, !is_blocked);
    set_enabled(*cancel_single_btn,
                card.run_phase() != Card::RunPhase::Idle && card.run_phase() != Card::RunPhase::AwaitingQueueEnd);
}
