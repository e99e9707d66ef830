#include "cards/run_controls.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "foundation/text.h"
#include "widgets/double_click.h"
#include "widgets/focus.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {
// As high without a status as with one. Otherwise every card below would move when this one starts or ends.
constexpr int STATUS_HEIGHT = 24;
}  // namespace

RunControls::RunControls(QWidget* parent)
    : QFrame(parent), run_single_btn(new QPushButton), cancel_single_btn(new QPushButton(u" Cancel This Listing"_s)) {
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(4);
    build_status(*row);

    run_single_btn->setObjectName(u"PrimaryButton"_s);
    run_single_btn->setCursor(Qt::PointingHandCursor);
    take_double_click_as_one(run_single_btn);
    cancel_single_btn->setObjectName(u"DangerButton"_s);
    cancel_single_btn->setIcon(get_cached_icon(u"fa5s.stop-circle"_s, AppConfig::LIGHT_TWO));
    cancel_single_btn->setCursor(Qt::PointingHandCursor);
    cancel_single_btn->setEnabled(false);
    row->addWidget(run_single_btn);
    row->addWidget(cancel_single_btn);
    update_run_button();
}

void RunControls::build_status(QHBoxLayout& row) {
    automation_icon_label_ = new QLabel;
    automation_icon_label_->hide();  // an empty label would push the others aside
    automation_text_label_ = new QLabel;
    automation_text_label_->setObjectName(u"CardStatusLabel"_s);
    automation_text_label_->setTextFormat(Qt::PlainText);
    automation_text_label_->setMinimumWidth(1);  // a long text is cut; it must not make the card wider
    automation_text_label_->hide();
    edit_mode_badge_ = new QLabel(u"EDIT MODE"_s);
    edit_mode_badge_->setObjectName(u"EditModeBadge"_s);
    edit_mode_badge_->setAlignment(Qt::AlignCenter);
    edit_mode_badge_->hide();
    automation_progress_bar_ = new QProgressBar;
    automation_progress_bar_->setObjectName(u"AutomationProgressBar"_s);
    automation_progress_bar_->setAccessibleName(u"Automation progress"_s);
    automation_progress_bar_->setTextVisible(false);
    automation_progress_bar_->setRange(0, 100);
    automation_progress_bar_->setFixedHeight(6);
    QSizePolicy keeps_its_place = automation_progress_bar_->sizePolicy();
    keeps_its_place.setRetainSizeWhenHidden(true);
    automation_progress_bar_->setSizePolicy(keeps_its_place);
    automation_progress_bar_->hide();

    auto* const texts = new QHBoxLayout;
    texts->setSpacing(4);
    texts->addStrut(STATUS_HEIGHT);
    texts->addWidget(automation_icon_label_);
    texts->addWidget(automation_text_label_);
    texts->addWidget(edit_mode_badge_);
    texts->addStretch();
    auto* const column = new QVBoxLayout;
    column->setSpacing(0);  // Qt would leave it out while the row above has nothing to show
    column->addLayout(texts);
    column->addWidget(automation_progress_bar_);
    row.addLayout(column, 1);
}

void RunControls::set_mode(RunButtonMode mode) {
    mode_ = mode;
    update_run_button();
}

void RunControls::set_edit_mode(const QString& edit_url) {
    is_edit_mode_ = !edit_url.isEmpty();
    edit_mode_badge_->setVisible(is_edit_mode_);
    edit_mode_badge_->setToolTip(text::plain_tooltip(edit_url));
    update_run_button();
}

void RunControls::set_waiting(bool is_waiting) {
    const bool blocked = is_waiting && mode_ == RunButtonMode::Default;
    set_enabled(*run_single_btn, !blocked);
    if (blocked)
        run_single_btn->setToolTip(u"This listing is already in the queue or running."_s);
    else if (mode_ == RunButtonMode::Default)
        run_single_btn->setToolTip(default_tooltip());
}

QString RunControls::default_tooltip() const {
    return is_edit_mode_ ? u"Edit existing listing in Divav using the saved link."_s
                         : u"Run automation for all valid listings"_s;
}

void RunControls::update_run_button() {
    const auto show = [this](const QString& text, const QString& icon, const QString& tooltip) {
        run_single_btn->setText(text);
        run_single_btn->setIcon(get_cached_icon(icon, AppConfig::LIGHT_TWO));
        run_single_btn->setToolTip(tooltip);
    };
    switch (mode_) {
        case RunButtonMode::Pause:
            show(u" Pause Listing"_s, u"fa5s.pause"_s, u"Pause automation for this listing"_s);
            break;
        case RunButtonMode::Resume:
            show(u" Resume Listing"_s, u"fa5s.play-circle"_s, u"Resume automation for this listing"_s);
            break;
        case RunButtonMode::Default:
            show(is_edit_mode_ ? u" Run Edit Listing"_s : u" Run This Listing"_s,
                 is_edit_mode_ ? u"fa5s.edit"_s : u"fa5s.play"_s, default_tooltip());
            break;
    }
}

void RunControls::show_progress(int percentage, const QString& message) {
    status_ = message;
    automation_icon_label_->hide();
    automation_text_label_->show();
    automation_text_label_->setText(u"  "_s + message);
    automation_text_label_->setToolTip({});
    automation_text_label_->setStyleSheet(AppConfig::style(u"color: @TEXT_COLOR;"));
    automation_progress_bar_->show();
    automation_progress_bar_->setValue(percentage);
}

void RunControls::show_status(const QString& text, const QString& color, const QString& icon_name,
                              const QString& tooltip) {
    status_ = text.trimmed();
    automation_progress_bar_->hide();
    automation_progress_bar_->setValue(0);
    automation_icon_label_->show();
    automation_text_label_->show();
    automation_icon_label_->setPixmap(get_cached_icon({icon_name, color}, QSize(16, 16)));
    automation_text_label_->setText(text);
    automation_text_label_->setToolTip(text::plain_tooltip(tooltip));
    automation_text_label_->setStyleSheet(u"color: %1;"_s.arg(color));
}

void RunControls::clear_status() {
    status_ = u""_s;
    automation_progress_bar_->hide();
    automation_icon_label_->hide();
    automation_text_label_->hide();
    automation_text_label_->clear();
    automation_text_label_->setToolTip({});
}
