#include "widgets/file_actions_button.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"

#include <QCursor>
#include <QMenu>

using namespace Qt::StringLiterals;

FileActionsButton::FileActionsButton(QWidget* parent) : Button(parent) {
    setObjectName(u"SecondaryActionButton"_s);
    setCursor(Qt::PointingHandCursor);
    set_text_and_icon(*this, u"Manage Listings"_s, u"fa5s.file-excel"_s, AppConfig::TEXT_COLOR);
    create_menu();
}

void FileActionsButton::create_menu() {
    auto* menu = new QMenu(this);
    menu->setObjectName(u"ActionsMenu"_s);
    // Removes the frame, shadow and background of the menu's window. Their square corners would be visible behind the
    // menu's rounded ones.
    menu->setWindowFlags(menu->windowFlags() | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint);
    menu->setAttribute(Qt::WA_TranslucentBackground);
    const auto add = [this, menu](const QString& icon_name, const QString& text,
                                  void (FileActionsButton::*requested_signal)()) {
        auto* action = new QAction(get_cached_icon(icon_name, AppConfig::TEXT_COLOR), text, this);
        connect(action, &QAction::triggered, this, requested_signal);
        menu->addAction(action);
    };
    add(u"fa5s.file-import"_s, u"Import from Excel"_s, &FileActionsButton::import_requested);
    add(u"fa5s.file-export"_s, u"Export Selected to Excel"_s, &FileActionsButton::export_requested);
    add(u"fa5s.file-download"_s, u"Download Template"_s, &FileActionsButton::download_requested);
    setMenu(menu);
    // Qt doesn't notice that the pointer leaves the button while the menu is open, and would keep it highlighted.
    connect(menu, &QMenu::aboutToHide, this, [this] {
        setAttribute(Qt::WA_UnderMouse, rect().contains(mapFromGlobal(QCursor::pos())));
        update();
    });
}
