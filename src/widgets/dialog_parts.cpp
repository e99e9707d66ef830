#include "widgets/dialog_parts.h"

#include "foundation/icon_cache.h"

#include <QDialog>
#include <QFrame>
#include <QLabel>
#include <QScrollArea>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

QWidget* in_scroll_area(QLabel* label) {
    auto* area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);  // otherwise, the size hint excludes the bar's width
    area->setWidgetResizable(true);
    area->setFixedHeight(170);
    area->setWidget(label);
    // Removes the backgrounds that QScrollArea gives the label and the viewport. They would cover the dialog's own.
    label->setAutoFillBackground(false);
    area->viewport()->setAutoFillBackground(false);
    return area;
}

}  // namespace

namespace dialog_parts {

QFrame* create_frame(QDialog& dialog) {
    dialog.setAttribute(Qt::WA_TranslucentBackground);
    auto* frame = new QFrame;
    frame->setObjectName(u"MainFrame"_s);
    auto* outer = new QVBoxLayout(&dialog);
    outer->setContentsMargins(0, 0, 0, 0);            // a margin would be black on desktops without transparency
    outer->setSizeConstraint(QLayout::SetFixedSize);  // otherwise, Qt limits the height to 2/3 of the screen
    outer->addWidget(frame);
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
    label->setObjectName(u"TitleLabel"_s);
    return label;
}

void add_text(QVBoxLayout& layout, const DialogText& text, const QString& object_name, Qt::Alignment alignment) {
    auto* label = new QLabel;
    text.show_in(*label);
    label->setObjectName(object_name);
    label->setAlignment(alignment);
    label->setWordWrap(true);
    layout.addWidget(text.is_long() ? in_scroll_area(label) : label);
}

}  // namespace dialog_parts
