#include "templates/sliding_panel.h"

#include <QResizeEvent>

using namespace std::chrono_literals;

SlidingPanel::SlidingPanel() : slide_(this, "maximumHeight") {
    slide_.setDuration(300);
    slide_.setEasingCurve(QEasingCurve::InOutQuad);
    connect(&slide_, &QPropertyAnimation::finished, this, &SlidingPanel::finish);
    QSizePolicy policy(QSizePolicy::Preferred, QSizePolicy::Maximum);
    policy.setHeightForWidth(true);
    setSizePolicy(policy);
    setMaximumHeight(0);
    hide();
}

void SlidingPanel::set_content(QWidget* content) {
    content_ = content;
    content_->setParent(this);
    content_->show();
    place_content();
}

void SlidingPanel::open() {
    show();
    slide(height(), heightForWidth(full_width()));
}

void SlidingPanel::close() { slide(height(), 0); }

void SlidingPanel::slide(int from, int to) {
    slide_.stop();
    slide_.setStartValue(from);
    slide_.setEndValue(to);
    slide_.start();
}

void SlidingPanel::finish() {
    if (slide_.endValue().toInt() == 0) {
        hide();
        return;
    }
    setMaximumHeight(QWIDGETSIZE_MAX);  // removes the animation's limit, so that the height follows the content
}

/// Returns the width of the expanded panel, which is that of its parent. width() is not valid while the panel is
/// hidden.
int SlidingPanel::full_width() const { return parentWidget()->contentsRect().width(); }

int SlidingPanel::heightForWidth(int width) const { return content_ ? content_->heightForWidth(width) : 0; }

QSize SlidingPanel::sizeHint() const { return {minimumSizeHint().width(), heightForWidth(full_width())}; }

QSize SlidingPanel::minimumSizeHint() const { return {content_ ? content_->minimumSizeHint().width() : 0, 0}; }

void SlidingPanel::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    place_content();
    if (event->oldSize().width() != width()) updateGeometry();  // the height depends on the width
}

/// Resizes the panel when its content needs a different height, since the panel has no layout that would do it.
bool SlidingPanel::event(QEvent* event) {
    if (event->type() == QEvent::LayoutRequest) {
        place_content();
        updateGeometry();
    }
    return QWidget::event(event);
}

void SlidingPanel::place_content() {
    if (content_) content_->setGeometry(0, 0, full_width(), heightForWidth(full_width()));
}
