#include "uploader/uploader_toolbar.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "widgets/double_click.h"
#include "widgets/focus.h"
#include "widgets/folding_row.h"
#include "widgets/toggle_switch.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {

QPushButton* make_button(const QString& object_name, const QString& text, const QString& icon,
                         const QString& color = AppConfig::LIGHT_TWO) {
    auto* const button = new QPushButton(get_cached_icon(icon, color), text);
    button->setObjectName(object_name);
    button->setCursor(Qt::PointingHandCursor);
    return button;
}

}  // namespace

UploaderToolbar::UploaderToolbar(QWidget* parent)
    : QFrame(parent),
      add_btn(make_button(u"SecondaryActionButton"_s, u" New Listing"_s, u"fa5s.plus"_s)),
      screenshot_mode_toggle(new ToggleSwitch),
      run_btn(make_button(u"PrimaryButton"_s, u" Run All"_s, u"fa5s.play-circle"_s)),
      queue_monitor_btn(make_button(u"SecondaryActionButton"_s, u" Tasks"_s, u"fa5s.list"_s)),
      cancel_btn(make_button(u"DangerButton"_s, u" Cancel All"_s, u"fa5s.stop-circle"_s)) {
    setObjectName(u"AutomationBlock"_s);
    screenshot_mode_toggle->setToolTip(u"Toggle to blur/unblur sensitive information on the screen."_s);
    screenshot_mode_toggle->setAccessibleName(u"Screenshot mode"_s);
    screenshot_mode_toggle->setCursor(Qt::PointingHandCursor);
    take_double_click_as_one(add_btn);
    take_double_click_as_one(run_btn);
    run_btn->setFixedHeight(35);
    cancel_btn->setFixedHeight(35);

    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(25, 10, 25, 10);
    row->setSpacing(10);
    row->addWidget(add_btn);
    row->addStretch();
    row->addWidget(screenshot_mode_toggle);
    row->addSpacerItem(new QSpacerItem(20, 0, QSizePolicy::Maximum));  // narrower when the texts need the room
    row->addWidget(run_btn);
    row->addWidget(queue_monitor_btn);
    row->addWidget(cancel_btn);
}

void UploaderToolbar::show_automation(AutomationQueue::State state) {
    struct Look {
        QString text;
        QString icon;
        QString tooltip;
    };
    const auto look = [state]() -> Look {
        switch (state) {
            case AutomationQueue::State::Paused:
                return {u" Resume Automation"_s, u"fa5s.play-circle"_s, u"Resume the paused automation queue"_s};
            case AutomationQueue::State::Running:
                return {u" Pause All"_s, u"fa5s.pause-circle"_s, u"Pause the running automation queue"_s};
            case AutomationQueue::State::Idle:
                break;
        }
        return {u" Run All"_s, u"fa5s.play-circle"_s, u"Run automation for all valid listings"_s};
    }();
    run_btn->setText(look.text);
    run_btn->setIcon(get_cached_icon(look.icon, AppConfig::LIGHT_TWO));
    run_btn->setToolTip(look.tooltip);
    set_enabled(*cancel_btn, state != AutomationQueue::State::Idle);
}

ListControls::ListControls(QWidget* parent)
    : QFrame(parent),
      select_all_btn(make_button(u"ActionButton"_s, u"Select All"_s, u"fa5s.check-square"_s, AppConfig::TEXT_COLOR)),
      deselect_all_btn(make_button(u"ActionButton"_s, u"Deselect All"_s, u"fa5s.square"_s, AppConfig::TEXT_COLOR)),
      delete_selected_btn(make_button(u"DangerButton"_s, u"Delete Selected"_s, u"fa5s.trash-alt"_s)),
      expand_all_btn(make_button(u"ActionButton"_s, u"Expand All"_s, u"fa5s.plus-square"_s, AppConfig::TEXT_COLOR)),
      collapse_all_btn(
          make_button(u"ActionButton"_s, u"Collapse All"_s, u"fa5s.minus-square"_s, AppConfig::TEXT_COLOR)) {
    setObjectName(u"ControlsHeader"_s);
    selection_stats_label_ = new QLabel;
    selection_stats_label_->setTextFormat(Qt::RichText);

    auto* const selection = new QHBoxLayout;
    selection->setSpacing(5);
    selection->addWidget(select_all_btn);
    selection->addWidget(deselect_all_btn);
    selection->addSpacing(20);
    selection->addWidget(selection_stats_label_);
    selection->addStretch();
    auto* const actions = new QHBoxLayout;
    actions->setSpacing(5);
    actions->addStretch(1);
    actions->addWidget(delete_selected_btn);
    actions->addStretch(3);
    actions->addWidget(expand_all_btn);
    actions->addWidget(collapse_all_btn);
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(10, 5, 10, 5);
    row->addWidget(new FoldingRow(selection, actions, 5));
}

void ListControls::show_counts(qsizetype total, qsizetype selected, qsizetype expanded) {
    selection_stats_label_->setText(
        AppConfig::style(u"Total: <b>%1</b> &nbsp;&nbsp;Selected: <font color='@SUCCESS_COLOR'>%2</font> "
                         u"&nbsp;&nbsp;Unselected: <font color='@DANGER_COLOR'>%3</font>")
            .arg(total)
            .arg(selected)
            .arg(total - selected));
    set_visible(*delete_selected_btn, selected > 0);
    set_enabled(*deselect_all_btn, selected > 0);
    set_enabled(*select_all_btn, selected < total);
    set_enabled(*expand_all_btn, expanded < total);
    set_enabled(*collapse_all_btn, expanded > 0);
}
