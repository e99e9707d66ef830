#include "templates/name_section.h"

#include "foundation/app_config.h"
#include "widgets/button.h"
#include "widgets/text_fields.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {
constexpr int MIN_ONE_LINE_WIDTH = 560;  // in a narrower bar, the buttons move below the name
}  // namespace

NameSection::NameSection() : lines_(new QBoxLayout(QBoxLayout::LeftToRight, this)) {
    setObjectName(u"NameSection"_s);
    setFixedHeight(80);
    lines_->setContentsMargins(20, 10, 20, 10);
    lines_->setSpacing(15);

    auto* const caption = new QLabel(u"Template Name"_s);
    caption->setObjectName(u"SectionLabel"_s);
    template_name_input = new LineEdit;
    template_name_input->setObjectName(u"TemplateNameInput"_s);
    template_name_input->setAccessibleName(caption->text());
    template_name_input->setPlaceholderText(u"Enter template name..."_s);
    template_name_input->setMinimumHeight(46);
    auto* const name = new QHBoxLayout;
    name->setSpacing(15);
    name->addWidget(caption);
    name->addWidget(template_name_input, 1);

    auto* const buttons = new QHBoxLayout;
    buttons->setSpacing(15);
    buttons->addStretch();
    expand_all_btn = add_button(*buttons, u"fa5s.expand-arrows-alt"_s, u"Expand all product sections"_s);
    collapse_all_btn = add_button(*buttons, u"fa5s.compress-arrows-alt"_s, u"Collapse all product sections"_s);
    select_all_products_btn = add_button(*buttons, u"fa5s.check-square"_s, u"Select all products"_s);
    deselect_all_products_btn = add_button(*buttons, u"fa5s.square"_s, u"Deselect all products"_s);

    lines_->addLayout(name, 1);
    lines_->addLayout(buttons);
}

QPushButton* NameSection::add_button(QBoxLayout& row, const QString& icon, const QString& name) {
    auto* const button = make_button(
        {.icon = icon, .icon_color = AppConfig::SUBTLE_TEXT_COLOR, .object_name = u"ActionButton"_s, .name = name});
    button->setFixedSize(40, 40);
    row.addWidget(button);
    return button;
}

void NameSection::resizeEvent(QResizeEvent* event) {
    QFrame::resizeEvent(event);
    const bool is_one_line = width() >= MIN_ONE_LINE_WIDTH;
    lines_->setDirection(is_one_line ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    setFixedHeight(is_one_line ? 80 : 130);
}
