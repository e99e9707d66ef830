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

constexpr auto RESULT_SHOWN_FOR = 10s;

QString question_about(const QString& step) { return u"Press Ctrl+Z again to undo \"%1\""_s.arg(step); }

QString with_next(const QString& outcome, const QString& next) {
    return next.isEmpty() ? outcome : outcome + u"\nNext, Ctrl+Z would undo \"%1\""_s.arg(next);
}

}  // namespace

UndoLine::UndoLine(QWidget* page, const AskFirst& ask_first)
    : QFrame(page),
      text_(new QLabel),
      // The second half of a double click would take back what was done before that.
      undo_btn_(make_button({.text = u"Undo"_s, .look = u"UndoButton"_s, .double_click_is_one = true})),
      end_(new QTimer(this)) {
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
                                               .name = u"Hide this line"_s,
                                               .double_click_is_one = true});
    hide_btn->setFocusPolicy(Qt::TabFocus);  // who types goes on

    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(12, 4, 6, 4);
    row->setSpacing(6);
    row->addWidget(text_, 1);
    row->addWidget(undo_btn_);
    row->addStretch();
    row->addWidget(hide_btn);
    hide();

    end_->setSingleShot(true);
    connect(end_, &QTimer::timeout, this, [this] { set_visible(*this, false); });
    connect(hide_btn, &QPushButton::clicked, this, [this] { set_visible(*this, false); });
    connect(undo_btn_, &QPushButton::clicked, this, &UndoLine::undo_requested);
    auto* const shortcut = new QShortcut(QKeySequence::Undo, page);
    shortcut->setAutoRepeat(false);  // a key held a moment too long would take back everything
    connect(shortcut, &QShortcut::activated, this, [=, this, presses = new KeyPresses(QKeySequence::Undo, this)] {
        if (!presses->take_new()) return;
        QString step = ask_first();
        if (step.isEmpty() && isHidden()) step = next_;  // the user may have forgotten what comes next
        if (step.isEmpty()) return emit undo_requested();
        offer_undo(question_about(step));
        next_ = step;
        is_asking_ = true;
    });
    page->installEventFilter(this);
}

void UndoLine::offer_undo(const QString& what) {
    next_.clear();
    is_asking_ = false;
    end_->stop();
    if (what.isEmpty()) return set_visible(*this, false);
    set_visible(*undo_btn_, true);
    set_text(what);
    show();
}

void UndoLine::tell(const QString& outcome, const QString& next) {
    next_ = next;
    is_asking_ = false;
    end_->start(RESULT_SHOWN_FOR);
    set_visible(*undo_btn_, false);
    set_text(with_next(outcome, next));
    show();
}

void UndoLine::reword(const QString& said, const QString& next) {
    next_ = next;
    set_text(is_asking_ ? question_about(next) : with_next(said, next));
}

/// Keeps the button beside the text: the label would take the whole width.
void UndoLine::set_text(const QString& text) {
    text_->setText(text);
    ensurePolished();
    text_->setMaximumWidth(text_->fontMetrics().size(0, text).width());
    find_place();
}

/// Lies over the lower edge of a page that has no row for it.
void UndoLine::find_place() {
    const QWidget& page = *parentWidget();
    if (page.layout() && page.layout()->indexOf(this) >= 0) return;
    const int height = heightForWidth(page.width());
    setGeometry(0, page.height() - height, page.width(), height);
}

bool UndoLine::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::Resize) find_place();
    return QFrame::eventFilter(watched, event);
}
