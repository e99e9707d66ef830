#include "widgets/import_progress_dialog.h"

#include "foundation/app_config.h"

#include <QCloseEvent>
#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>

#include <utility>

using namespace Qt::StringLiterals;

namespace {

constexpr int SIDE = 280;
constexpr int TICK_MS = 15;
constexpr int UNITS_PER_DEGREE = 16;  // QPainter measures angles in 1/16 degree

QFont font_of(int points, QFont::Weight weight) {
    QFont font(QStringList{u"Helvetica"_s, u"Segoe UI"_s, u"Arial"_s}, points);
    font.setWeight(weight);
    return font;
}

}  // namespace

ImportProgressDialog::ImportProgressDialog(QWidget* parent) : QDialog(parent) {
    setFixedSize(SIDE, SIDE);
    setWindowFlags(Qt::FramelessWindowHint | Qt::Dialog);
    setAttribute(Qt::WA_TranslucentBackground);
    setModal(true);
    connect(&animation_timer_, &QTimer::timeout, this, [this] {
        rotation_angle_ = (rotation_angle_ + 5) % 360;
        update();
    });
    animation_timer_.start(TICK_MS);
}

void ImportProgressDialog::setTitle(const QString& text) {
    title_text_ = text;
    update();
}

void ImportProgressDialog::update_progress(int current_value, int max_value, const QString& status_text) {
    progress_ = max_value > 0 ? static_cast<int>(static_cast<double>(current_value) / max_value * 100) : 0;
    status_text_ =
        status_text.isEmpty() ? u"Processing item %1 of %2..."_s.arg(current_value).arg(max_value) : status_text;
    update();
}

void ImportProgressDialog::enable_cancel() {
    auto* const button = cancel_button_ = new QPushButton(u"Cancel"_s, this);
    button->setFocusPolicy(Qt::NoFocus);  // otherwise, an accidental Space or Enter would cancel the task
    button->setCursor(Qt::PointingHandCursor);
    button->setFont(font_of(10, QFont::Normal));
    button->setStyleSheet(
        u"QPushButton { background: transparent; border: none; color: %1; text-decoration: underline; }"
        "QPushButton:hover { color: %2; }"_s.arg(AppConfig::SUBTLE_TEXT_COLOR, AppConfig::TEXT_COLOR));
    constexpr QSize SIZE(90, 28);
    button->setGeometry(QRect(QPoint((SIDE - SIZE.width()) / 2, SIDE * 7 / 10), SIZE));
    connect(button, &QPushButton::clicked, this, &ImportProgressDialog::cancelled);
}

void ImportProgressDialog::disable_cancel() { delete std::exchange(cancel_button_, nullptr); }

void ImportProgressDialog::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::Cancel)) cancel();
}

void ImportProgressDialog::cancel() {
    if (cancel_button_) emit cancelled();
}

void ImportProgressDialog::closeEvent(QCloseEvent* event) {
    if (event->spontaneous()) {
        event->ignore();
        // Emits cancelled() only after closeEvent() has returned. If a receiver called close() before, the dialog would
        // be hidden, but not deleted.
        QMetaObject::invokeMethod(this, &ImportProgressDialog::cancel, Qt::QueuedConnection);
        return;
    }
    animation_timer_.stop();
    QDialog::closeEvent(event);
}

void ImportProgressDialog::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    QColor background(AppConfig::DARK_TWO);
    background.setAlpha(240);
    painter.setPen(Qt::NoPen);
    painter.setBrush(background);
    painter.drawEllipse(rect());
    draw_rings(painter);
    draw_texts(painter);
}

void ImportProgressDialog::draw_rings(QPainter& painter) const {
    const QRect spinner = rect().adjusted(15, 15, -15, -15);
    const QRect ring = spinner.adjusted(12, 12, -12, -12);
    const QColor primary(AppConfig::PRIMARY_COLOR);
    painter.setPen(QPen(primary, 8, Qt::SolidLine, Qt::RoundCap));
    painter.drawArc(spinner, rotation_angle_ * UNITS_PER_DEGREE, 120 * UNITS_PER_DEGREE);
    painter.setPen(QPen(QColor(AppConfig::DARK_THREE), 12, Qt::SolidLine, Qt::FlatCap));
    painter.drawArc(ring, 0, 360 * UNITS_PER_DEGREE);
    if (progress_ <= 0) return;
    painter.setPen(QPen(primary, 12, Qt::SolidLine, Qt::FlatCap));
    painter.drawArc(ring, 90 * UNITS_PER_DEGREE, -static_cast<int>(progress_ * 3.6 * UNITS_PER_DEGREE));
}

void ImportProgressDialog::draw_texts(QPainter& painter) const {
    painter.setPen(QColor(AppConfig::TEXT_COLOR));
    painter.setFont(font_of(14, QFont::Bold));
    painter.drawText(rect().adjusted(0, static_cast<int>(SIDE * 0.3), 0, 0), Qt::AlignHCenter | Qt::AlignTop,
                     title_text_);
    painter.setFont(font_of(36, QFont::Bold));
    painter.drawText(rect(), Qt::AlignCenter, u"%1%"_s.arg(progress_));
    painter.setPen(QColor(AppConfig::SUBTLE_TEXT_COLOR));
    painter.setFont(font_of(10, QFont::Normal));
    painter.drawText(rect().adjusted(20, 0, -20, -static_cast<int>(SIDE * 0.35)), Qt::AlignHCenter | Qt::AlignBottom,
                     status_text_);
}
