#include "widgets/dialog_parts.h"

#include "foundation/icon_cache.h"
#include "foundation/text.h"

#include <QDialog>
#include <QFrame>
#include <QLabel>
#include <QPushButton>

namespace dialog_parts {

QFrame* create_frame(QDialog& dialog) {
    dialog.setAttribute(Qt::WA_TranslucentBackground);
    auto* frame = new QFrame(&dialog);
    frame->setObjectName(QStringLiteral("MainFrame"));
    return frame;
}

QLabel* create_icon(const QString& icon_name, const QString& color) {
    auto* label = new QLabel;
    label->setPixmap(get_cached_icon(icon_name, color).pixmap(32, 32));
    label->setAlignment(Qt::AlignCenter);
    return label;
}

QLabel* create_title(const QString& title) {
    auto* label = new QLabel;
    DialogText(title).show_in(*label);
    label->setObjectName(QStringLiteral("TitleLabel"));
    return label;
}

QLabel* create_text(const DialogText& text, const QString& object_name) {
    auto* label = new QLabel;
    text.show_in(*label);
    label->setObjectName(object_name);
    label->setWordWrap(true);
    return label;
}

QPushButton* create_button(const QString& text, const QString& object_name) {
    auto* button = new QPushButton(text::escape_mnemonics(text));
    button->setObjectName(object_name);
    button->setCursor(Qt::PointingHandCursor);
    return button;
}

}  // namespace dialog_parts
