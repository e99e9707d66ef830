/*
 * Builds two rows of controls, one for adding, searching and uploading listings and one for
 * selecting, filtering and expanding them. State is pushed in from outside: show_automation()
 * receives the state of the queue, and show_counts() receives the card counts. Of all the buttons,
 * only the filters are connected here, and their clicks leave as filter_chosen. The counts are
 * kept, so that a resize can rebuild the label without a new call. Both resize handlers adapt the
 * contents to the available width.
 */
#include "uploader/uploader_toolbar.h"

#include "foundation/app_config.h"
#include "widgets/file_actions_button.h"
#include "widgets/focus.h"
#include "widgets/folding_row.h"
#include "widgets/text_fields.h"
#include "widgets/toggle_switch.h"

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {

// From this width in pixels, ListControls uses the normal font size and may show "Unselected". The
// toolbar has a separate limit of 800 for its search field.
constexpr int FULL_WIDTH = 900;

Button* list_button(const QString& text, const QString& icon) {
    return make_button(
        {.text = text, .icon = icon, .icon_color = AppConfig::TEXT_COLOR, .object_name = u"ActionButton"_s});
}

}  // namespace

// Creates the widgets without a parent; they reach the toolbar through the two layouts handed to
// the folding row. The run button has neither text nor icon until show_automation() is called.
UploaderToolbar::UploaderToolbar(QWidget* parent)
    : QFrame(parent),
      file_actions_btn(new FileActionsButton),
      add_btn(make_button({.text = u" New Listing"_s,
                           .icon = u"fa5s.plus"_s,
                           .object_name = u"SecondaryActionButton"_s,
                           .ignores_double_click = true})),
      search_input(new SearchLineEdit),
      screenshot_mode_toggle(new ToggleSwitch),
      run_btn(make_button({.object_name = u"PrimaryButton"_s, .ignores_double_click = true})),
      queue_monitor_btn(
          make_button({.text = u" Tasks"_s, .icon = u"fa5s.list"_s, .object_name = u"SecondaryActionButton"_s})),
      cancel_btn(
          make_button({.text = u" Cancel All"_s, .icon = u"fa5s.stop-circle"_s, .object_name = u"DangerButton"_s})) {
    setObjectName(u"AutomationBlock"_s);
    search_input->setObjectName(u"LiveSearchInput"_s);
    search_input->setPlaceholderText(u"Search by Brand or Title..."_s);
    search_input->setAccessibleName(u"Search by Brand or Title"_s);
    search_input->setClearButtonEnabled(true);
    screenshot_mode_toggle->setToolTip(u"Toggle to blur/unblur sensitive information on the screen."_s);
    // The toggle is created without a text, so this name is what a screen reader can announce.
    screenshot_mode_toggle->setAccessibleName(u"Screenshot mode"_s);
    screenshot_mode_toggle->setCursor(Qt::PointingHandCursor);
    // A click must not focus the button. Otherwise, the second click of a double-click would take the focus from the
    // new listing, and the text typed next would be lost.
    add_btn->setFocusPolicy(Qt::TabFocus);
    run_btn->setFixedHeight(35);
    cancel_btn->setFixedHeight(35);

    auto* const listings = new QHBoxLayout;
    listings->setSpacing(10);
    listings->addWidget(file_actions_btn);
    listings->addWidget(add_btn);
    listings->addWidget(search_input);
    auto* const automation = new QHBoxLayout;
    automation->setSpacing(10);
    // The stretch takes the free space on the left, which keeps the automation controls at the
    // right edge.
    automation->addStretch();
    automation->addWidget(screenshot_mode_toggle);
    automation->addSpacerItem(
        new QSpacerItem(20, 0, QSizePolicy::Maximum));  // shrinks if the button texts need the space
    automation->addWidget(run_btn);
    automation->addWidget(queue_monitor_btn);
    automation->addWidget(cancel_btn);
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(25, 10, 25, 10);
    row->addWidget(new FoldingRow(listings, automation, 10,
                                  {{queue_monitor_btn}, {cancel_btn}, {add_btn, file_actions_btn}, {run_btn}}));
}

void UploaderToolbar::resizeEvent(QResizeEvent* event) {
    // At 799 pixels the search field may shrink to 200, at 800 only to 300.
    search_input->setMinimumWidth(width() < 800 ? 200 : 300);
    QFrame::resizeEvent(event);
}

// Makes one button serve for starting, pausing and resuming, by changing its text, icon and
// tooltip to match the state. "Cancel All" stays enabled while paused, because a paused queue can
// still be cancelled.
void UploaderToolbar::show_automation(AutomationQueue::State state) {
    struct Appearance {
        QString text;
        QString icon;
        QString tooltip;
    };
    const auto appearance = [state]() -> Appearance {
        // Without a default label, a compiler that checks enum switches can report a state added
        // later. Idle leaves the switch and gets the "Run All" appearance below.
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
    set_text_and_icon(*run_btn, appearance.text, appearance.icon);
    run_btn->setToolTip(appearance.tooltip);
    set_enabled(*cancel_btn, state != AutomationQueue::State::Idle);
}

ListControls::ListControls(QWidget* parent)
    : QFrame(parent),
      select_all_btn(list_button(u"Select All"_s, u"fa5s.check-square"_s)),
      deselect_all_btn(list_button(u"Deselect All"_s, u"fa5s.square"_s)),
      delete_selected_btn(
          make_button({.text = u"Delete Selected"_s, .icon = u"fa5s.trash-alt"_s, .object_name = u"DangerButton"_s})),
      expand_all_btn(list_button(u"Expand All"_s, u"fa5s.plus-square"_s)),
      collapse_all_btn(list_button(u"Collapse All"_s, u"fa5s.minus-square"_s)) {
    setObjectName(u"ControlsHeader"_s);
    selection_stats_label_ = new QLabel;
    // The counts contain tags and &nbsp; entities, so the format is fixed instead of being
    // detected from the text.
    selection_stats_label_->setTextFormat(Qt::RichText);
    QSizePolicy size_policy = delete_selected_btn->sizePolicy();
    // Keeps the button's place free while it is hidden, so that selecting the first card doesn't
    // shift its neighbours.
    size_policy.setRetainSizeWhenHidden(true);
    delete_selected_btn->setSizePolicy(size_policy);

    auto* const selection = new QHBoxLayout;
    selection->setSpacing(5);
    selection->addWidget(select_all_btn);
    selection->addWidget(deselect_all_btn);
    selection->addLayout(create_filters());
    selection->addSpacing(10);
    selection->addWidget(selection_stats_label_);
    selection->addStretch();
    auto* const actions = new QHBoxLayout;
    actions->setSpacing(5);
    actions->addStretch(1);
    actions->addWidget(delete_selected_btn);
    // With the stretch of 1 before the button, spare space is divided 1:3. Of 400 spare pixels,
    // 100 go to its left and 300 to its right.
    actions->addStretch(3);
    actions->addWidget(expand_all_btn);
    actions->addWidget(collapse_all_btn);
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(10, 5, 10, 5);
    // Kept as a member because show_counts_text() asks it whether the button texts still fit.
    row_ =
        new FoldingRow(selection, actions, 5,
                       {{expand_all_btn, collapse_all_btn}, {select_all_btn, deselect_all_btn}, {delete_selected_btn}});
    row->addWidget(row_);
}

QLayout* ListControls::create_filters() {
    using Status = CardFilter::Status;
    auto* const row = new QHBoxLayout;
    row->setSpacing(5);
    // A button group is exclusive by default, so checking one filter unchecks the previous one.
    auto* const group = new QButtonGroup(this);
    const auto add = [&](Status status, const QString& icon, QLatin1StringView color, const QString& name) {
        QPushButton* const button =
            make_button({.icon = icon, .icon_color = color, .object_name = u"FilterButton"_s, .name = name});
        button->setCheckable(true);
        button->setChecked(status == Status::All);
        button->setFixedSize(30, 30);
        // Uses clicked rather than toggled, which would also fire for the button that loses its
        // check mark. The status is captured by value because the parameter is gone when the click
        // arrives.
        connect(button, &QPushButton::clicked, this, [this, status] { emit filter_chosen(status); });
        group->addButton(button);
        row->addWidget(button);
    };
    add(Status::All, u"fa5s.list"_s, AppConfig::TEXT_COLOR, u"Show All Listings"_s);
    add(Status::Successful, u"fa5s.check-circle"_s, AppConfig::SUCCESS_COLOR, u"Show Only Successful Listings"_s);
    add(Status::Failed, u"fa5s.exclamation-triangle"_s, AppConfig::DANGER_COLOR,
        u"Show Failed, Cancelled, or Skipped Listings"_s);
    add(Status::EditMode, u"fa5s.edit"_s, AppConfig::PRIMARY_COLOR, u"Show Only Listings In Edit Mode"_s);
    return row;
}

bool ListControls::is_narrow() const { return width() < FULL_WIDTH; }

void ListControls::resizeEvent(QResizeEvent* event) {
    const QString style = is_narrow() ? u"font-size: 9pt;"_s : QString();
    // Setting a style sheet makes Qt restyle the label, so this is skipped while the width stays
    // on the same side of the limit.
    if (selection_stats_label_->styleSheet() != style) selection_stats_label_->setStyleSheet(style);
    // Must follow the font change, since the label's minimum width is measured with the current
    // font.
    show_counts_text();
    QFrame::resizeEvent(event);
}

// Stores the counts and derives the button states from them. With 5 cards and 2 selected, both
// selection buttons are enabled; with 5 selected, "Select All" is disabled. With no cards, all
// four selection and expansion buttons are disabled.
void ListControls::show_counts(const Counts& counts) {
    counts_ = counts;
    show_counts_text();
    set_visible(*delete_selected_btn, counts.selected > 0);
    set_enabled(*deselect_all_btn, counts.selected > 0);
    set_enabled(*select_all_btn, counts.selected < counts.total);
    set_enabled(*expand_all_btn, counts.open < counts.total);
    set_enabled(*collapse_all_btn, counts.open > 0);
}

/// Updates the card counts, such as "Selected". Includes "Shown" only while a filter or search is active. Leaves out
/// "Unselected" in a narrow row, and if the buttons would otherwise lose their texts because of "Shown".
void ListControls::show_counts_text() {
    set_counts_text(!is_narrow());
    // The room can be judged only after the label has its new text and minimum width, hence the
    // second pass.
    if (counts_.shown && !row_->has_room_for_texts()) set_counts_text(false);
}

/// Shows the card counts, but leaves out "Unselected" if `with_unselected` is false. Makes the label wide enough for
/// the longest numbers, so that selecting a card doesn't move the other controls.
void ListControls::set_counts_text(bool with_unselected) {
    const auto text = [&](qsizetype shown, qsizetype selected, qsizetype unselected) {
        QStringList texts{u"Total: <b>%1</b>"_s.arg(counts_.total)};
        // Tests whether a value is present, not whether it is above zero, so a search without
        // matches still shows "Shown: 0".
        if (counts_.shown) texts.append(u"Shown: <b>%1</b>"_s.arg(shown));
        texts.append(AppConfig::style(u"Selected: <font color='@SUCCESS_COLOR'>%1</font>").arg(selected));
        // Must come before "Unselected" is appended, because the suffix belongs to the last entry,
        // "Selected".
        if (const auto hidden = counts_.hidden_selected; hidden > 0)
            texts.last() += AppConfig::style(u" <font color='@WARNING_COLOR'>(%1 hidden)</font>").arg(hidden);
        if (with_unselected)
            texts.append(AppConfig::style(u"Unselected: <font color='@DANGER_COLOR'>%1</font>").arg(unselected));
        return texts.join(u" &nbsp;&nbsp;"_s);
    };
    selection_stats_label_->setMinimumWidth(0);  // otherwise the size hint would include the old minimum
    // No count exceeds the total, so the total stands in for each. With 120 cards and 3 selected,
    // the width is measured with 120 everywhere, then 3 and 117 are shown.
    selection_stats_label_->setText(text(counts_.total, counts_.total, counts_.total));
    selection_stats_label_->setMinimumWidth(selection_stats_label_->sizeHint().width());
    selection_stats_label_->setText(
        text(counts_.shown.value_or(0), counts_.selected, counts_.total - counts_.selected));
}
