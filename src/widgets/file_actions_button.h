#pragma once

#include "widgets/button.h"

/// "Manage Listings" button with a menu of spreadsheet actions. It only emits a signal for the chosen action.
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
