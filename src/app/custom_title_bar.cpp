#include "app/custom_title_bar.h"

#include "foundation/app_meta.h"
#include "foundation/logo.h"
#include "widgets/button.h"
#include "widgets/double_click.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {
const QString MAXIMIZE = u"fa5s.window-maximize"_s;
const QString RESTORE = u"fa5s.window-restore"_s;
}  // namespace

CustomTitleBar::CustomTitleBar(QWidget& window) : QFrame(&window), window_(window) {
    setObjectName(u"CustomTitleBar"_s);
    setFixedHeight(40);
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(15, 0, 15, 0);
    row->setSpacing(10);

    auto* const logo = new QLabel;
    logo->setPixmap(AppLogo::get(24));
    row->addWidget(logo);
    auto* const title = new QLabel(AppMeta::window_title());
    title->setObjectName(u"TitleBarText"_s);
    row->addWidget(title);
    row->addStretch();

    const QString object_name = u"TitleBarButton"_s;
    auto* const minimize_btn = add_button(u"fa5s.minus"_s, u"Minimize"_s, object_name);
    connect(minimize_btn, &QPushButton::clicked, &window_, &QWidget::showMinimized);
    maximize_btn_ = add_button(MAXIMIZE, u"Maximize"_s, object_name);
    connect(maximize_btn_, &QPushButton::clicked, this, &CustomTitleBar::toggle_maximize);
    auto* const close_btn = add_button(u"fa5s.times"_s, u"Close"_s, u"TitleBarCloseButton"_s);
    connect(close_btn, &QPushButton::clicked, &window_, &QWidget::close);
    window_.installEventFilter(this);
    // If a double-click closes a dialog that covers this button, the second click must not close the window.
    ignore_double_click(close_btn);
}

QPushButton* CustomTitleBar::add_button(const QString& glyph, const QString& name, const QString& object_name) {
    QPushButton* const button = make_button({.glyph = glyph, .object_name = object_name});
    button->setAccessibleName(name);  // for screen readers only; the familiar icons need no tooltip
    button->setFixedSize(30, 30);
    button->setFocusPolicy(Qt::NoFocus);  // otherwise, the first button would have the focus at startup
    layout()->addWidget(button);
    return button;
}

void CustomTitleBar::toggle_maximize() {
    if (window_.isMaximized())
        window_.showNormal();
    else
        window_.showMaximized();
}

/// Updates the icon of the maximize button when the window is maximized or restored. That can happen without a click on
/// the button, for example when the user drags the window to the edge of the screen.
bool CustomTitleBar::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::WindowStateChange)
        set_glyph(*maximize_btn_, window_.isMaximized() ? RESTORE : MAXIMIZE);
    return QFrame::eventFilter(watched, event);
}

/// Maximizes or restores the window. Doesn't pass the event on to the window: otherwise, a slight movement of the mouse
/// during the double-click would move the window.
void CustomTitleBar::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) toggle_maximize();
}
