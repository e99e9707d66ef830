#include "widgets/file_actions_button.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMenu>

using namespace Qt::StringLiterals;

FileActionsButton::FileActionsButton(QWidget* parent) : QPushButton(parent) {
    setObjectName(u"SecondaryActionButton"_s);
    setCursor(Qt::PointingHandCursor);
    setFixedWidth(180);
    create_face();
    create_menu();
}

void FileActionsButton::create_face() {
    auto* icon = new QLabel;
    icon->setPixmap(get_cached_icon({.name = u"fa5s.file-excel"_s, .color = AppConfig::TEXT_COLOR}, QSize(16, 16)));
    auto* caption = new QLabel(u"Manage Listings"_s);
    caption->setStyleSheet(
        AppConfig::style(u"color: @TEXT_COLOR; background: transparent; font-size: 11pt; font-weight: bold;"));
    setAccessibleName(caption->text());

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(12, 0, 12, 0);
    row->setSpacing(8);
    row->addWidget(icon);
    row->addWidget(caption);
    row->addStretch();
}

void FileActionsButton::create_menu() {
    auto* menu = new QMenu(this);
    menu->setObjectName(u"ActionsMenu"_s);
    // Nothing but the rounded panel is to be seen, no square corners of the window behind it.
    menu->setWindowFlags(menu->windowFlags() | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint);
    menu->setAttribute(Qt::WA_TranslucentBackground);
    const auto add = [this, menu](const QString& icon_name, const QString& text, void (FileActionsButton::*chosen)()) {
        auto* action = new QAction(get_cached_icon(icon_name, AppConfig::TEXT_COLOR), text, this);
        connect(action, &QAction::triggered, this, chosen);
        menu->addAction(action);
    };
    add(u"fa5s.file-import"_s, u"Import from Excel"_s, &FileActionsButton::import_requested);
    add(u"fa5s.file-export"_s, u"Export Selected to Excel"_s, &FileActionsButton::export_requested);
    add(u"fa5s.file-download"_s, u"Download Template"_s, &FileActionsButton::download_requested);
    setMenu(menu);
}
