#include "widgets/undo_line.h"

#include "foundation/app_config.h"
#include "widgets/button.h"
#include "widgets/focus.h"
#include "widgets/shortcut_repeat_filter.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QShortcut>
#include <QTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto OUTCOME_DURATION = 10s;

QString question_about(const QString& step) { return u"Press Ctrl+Z again to undo \"%1\""_s.arg(step); }

QString with_next(const QString& outcome, const QString& next) {
    return next.isEmpty() ? outcome : outcome + u"\nNext, Ctrl+Z will undo \"%1\""_s.arg(next);
}

}  // namespace

UndoLine::UndoLine(QWidget* page, const UndoConfirmation& step_to_confirm)
    : QFrame(page),
      text_(new QLabel),
      // Ignores the second click of a double click, which could undo another change.
      undo_btn_(make_button({.text = u"Undo"_s, .object_name = u"UndoButton"_s, .ignores_double_click = true})),
      hide_timer_(new QTimer(this)) {
    setObjectName(u"UndoLine"_s);
    setStyleSheet(AppConfig::style(
        u"#UndoLine { background: @DARK_FOUR; border: 1px solid @BORDER_HOVER_COLOR; "
        "border-radius: 8px; margin: 0 10px; }"
        "#UndoLine QLabel { color: @TEXT_COLOR; font-size: 10pt; background: transparent; border: none; }"
        "#UndoLine QPushButton { background: transparent; border: none; padding: 4px 8px; "
        "font-size: 10pt; color: @PRIMARY_LIGHT; font-weight: bold; }"
        "#UndoLine QPushButton:hover { background: @ACTION_BUTTON_HOVER_BG; border-radius: 5px; }"));
    text_->setTextFormat(Qt::PlainText);
    text_->setWordWrap(true);
    undo_btn_->setToolTip(u"Undo (Ctrl+Z)"_s);
    QPushButton* const hide_btn = make_button({.icon = u"fa5s.times"_s,
                                               .icon_color = AppConfig::SUBTLE_TEXT_COLOR,
                                               .name = u"Hide this message"_s,
                                               .ignores_double_click = true});
    hide_btn->setFocusPolicy(Qt::TabFocus);  // a click must not interrupt typing

    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(12, 4, 6, 4);
    row->setSpacing(6);
    row->addWidget(text_, 1);
    row->addWidget(undo_btn_);
    row->addStretch();
    row->addWidget(hide_btn);
    hide();

    hide_timer_->setSingleShot(true);
    connect(hide_timer_, &QTimer::timeout, this, [this] { set_visible(*this, false); });
    connect(hide_btn, &QPushButton::clicked, this, [this] { set_visible(*this, false); });
    connect(undo_btn_, &QPushButton::clicked, this, &UndoLine::undo_requested);
    auto* const shortcut = new QShortcut(QKeySequence::Undo, page);
    shortcut->setAutoRepeat(false);  // otherwise, holding the keys would undo one change after another
    auto* const repeat_filter = new ShortcutRepeatFilter(QKeySequence::Undo, this);
    connect(shortcut, &QShortcut::activated, this, [this, step_to_confirm, repeat_filter] {
        if (repeat_filter->consume_press()) undo_or_confirm(step_to_confirm());
    });
    page->installEventFilter(this);
}

/// Requests the undo, or asks the user to confirm it by pressing Ctrl+Z again. `step` is the step to confirm, if any.
void UndoLine::undo_or_confirm(QString step) {
    // The user can't see the next step while the line is hidden, so ask for confirmation.
    if (step.isEmpty() && isHidden()) step = next_step_;
    if (step.isEmpty()) {
        emit undo_requested();
        return;
    }
    offer_undo(question_about(step));
    next_step_ = step;
    is_asking_ = true;
}

void UndoLine::offer_undo(const QString& description) {
    next_step_.clear();
    is_asking_ = false;
    hide_timer_->stop();
    if (description.isEmpty()) {
        set_visible(*this, false);
        return;
    }
    set_visible(*undo_btn_, true);
    set_text(description);
    show();
}

void UndoLine::show_outcome(const QString& outcome, const QString& next) {
    next_step_ = next;
    is_asking_ = false;
    hide_timer_->start(OUTCOME_DURATION);
    set_visible(*undo_btn_, false);
    set_text(with_next(outcome, next));
    show();
}

void UndoLine::update_texts(const QString& outcome, const QString& next) {
    next_step_ = next;
    set_text(is_asking_ ? question_about(next) : with_next(outcome, next));
}

/// Limits the label to the width of its text, so that the button stays beside the text.
void UndoLine::set_text(const QString& text) {
    text_->setText(text);
    ensurePolished();
    text_->setMaximumWidth(text_->fontMetrics().size(0, text).width());
    move_to_page_edge();
}

/// Moves the line to the page's lower edge, unless the page's layout places it.
void UndoLine::move_to_page_edge() {
    const QWidget& page = *parentWidget();
    if (page.layout() && page.layout()->indexOf(this) >= 0) return;
    const int height = heightForWidth(page.width());
    setGeometry(0, page.height() - height, page.width(), height);
}

bool UndoLine::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::Resize) move_to_page_edge();
    return QFrame::eventFilter(watched, event);
}
