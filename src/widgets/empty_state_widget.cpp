#include "widgets/empty_state_widget.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"
#include "widgets/button.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {

QLabel* create_icon() {
    auto* icon = new QLabel;
    icon->setPixmap(get_cached_icon(
        {.name = u"fa5s.cloud-upload-alt"_s, .color = AppConfig::DARK_TWO, .scale_factor = 3}, QSize(120, 120)));
    icon->setAlignment(Qt::AlignCenter);
    return icon;
}

QLabel* create_label(const QString& text, const QString& object_name) {
    auto* label = new QLabel(text);
    label->setObjectName(object_name);
    label->setAlignment(Qt::AlignCenter);
    return label;
}

QPushButton* create_button(const ButtonParts& parts, const std::function<void()>& action) {
    QPushButton* const button = make_button(parts);
    button->setFixedSize(200, 45);
    QObject::connect(button, &QPushButton::clicked, button, [action] { action(); });
    return button;
}

}  // namespace

EmptyStateWidget::EmptyStateWidget(const std::function<void()>& add_action,
                                   const std::function<void()>& import_action) {
    QLabel* subtitle =
        create_label(import_action ? u"Start by creating your first listing or importing existing data."_s
                                   : u"Start by creating your first listing."_s,
                     u"EmptyStateSubtitle"_s);
    subtitle->setWordWrap(true);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(20);
    buttons->addStretch();
    buttons->addWidget(create_button(
        {.text = u"  Create First Listing"_s, .icon = u"fa5s.plus"_s, .object_name = u"PrimaryButton"_s}, add_action));
    if (import_action)
        buttons->addWidget(create_button({.text = u"  Import from File"_s,
                                          .icon = u"fa5s.file-import"_s,
                                          .icon_color = AppConfig::TEXT_COLOR,
                                          .object_name = u"SecondaryButton"_s},
                                         import_action));
    buttons->addStretch();

    auto* layout = new QVBoxLayout(this);
    layout->setAlignment(Qt::AlignCenter);
    layout->setSpacing(25);
    layout->setContentsMargins(50, 50, 50, 50);
    layout->addWidget(create_icon());
    layout->addWidget(create_label(u"Your Listing Space is Empty"_s, u"EmptyStateTitle"_s));
    layout->addWidget(subtitle);
    layout->addSpacing(30);
    layout->addLayout(buttons);
}
