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

    const QString plain = u"TitleBarButton"_s;
    auto* const minimize_btn = add_button(u"fa5s.minus"_s, u"Minimize"_s, plain);
    connect(minimize_btn, &QPushButton::clicked, &window_, &QWidget::showMinimized);
    maximize_btn_ = add_button(MAXIMIZE, u"Maximize"_s, plain);
    connect(maximize_btn_, &QPushButton::clicked, this, &CustomTitleBar::toggle_maximize);
    auto* const close_btn = add_button(u"fa5s.times"_s, u"Close"_s, u"TitleBarCloseButton"_s);
    connect(close_btn, &QPushButton::clicked, &window_, &QWidget::close);
    window_.installEventFilter(this);
    take_double_click_as_one(close_btn);  // its first half may have closed a dialog that lay above
}

QPushButton* CustomTitleBar::add_button(const QString& sign, const QString& name, const QString& object_name) {
    QPushButton* const button = make_button({.sign = sign, .look = object_name});
    button->setAccessibleName(name);  // without a tooltip: everybody knows these signs
    button->setFixedSize(30, 30);
    button->setFocusPolicy(Qt::NoFocus);  // the first button would have the focus from the start
    layout()->addWidget(button);
    return button;
}

void CustomTitleBar::toggle_maximize() {
    if (window_.isMaximized())
        window_.showNormal();
    else
        window_.showMaximized();
}

/// The system, too, maximises and restores a window that is pulled to the screen's edge or off it.
bool CustomTitleBar::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::WindowStateChange)
        set_sign(*maximize_btn_, window_.isMaximized() ? RESTORE : MAXIMIZE);
    return QFrame::eventFilter(watched, event);
}

/// It takes the second press, so a hand that trembles on it doesn't shift the window.
void CustomTitleBar::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) toggle_maximize();
}
