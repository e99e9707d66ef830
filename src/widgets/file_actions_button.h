#pragma once

#include "widgets/button.h"

/// "Manage Listings": a menu with the spreadsheet operations. The button only tells which one was chosen.
class FileActionsButton : public Button {
    Q_OBJECT

public:
    explicit FileActionsButton(QWidget* parent = nullptr);

signals:
    void download_requested();
    void import_requested();
    void export_requested();

private:
    void create_menu();
};
