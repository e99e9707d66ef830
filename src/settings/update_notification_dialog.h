#pragma once

#include "services/update_check.h"

#include <QDialog>

class QLayout;

/// In the system's own store of settings, not in the file that a backup holds.
inline const QString UPDATE_SKIPPED_VERSION = QStringLiteral("UPDATE_SKIPPED_VERSION");

/// Offers a newer version: to load it, to hear of it again at the next start, or never again.
class UpdateNotificationDialog : public QDialog {
    Q_OBJECT

public:
    UpdateNotificationDialog(const Update& update, QWidget* parent);

private:
    QLayout* create_header_section();
    QLayout* create_version_section();
    QWidget* create_changelog_section();
    QLayout* create_buttons_section();
    void skip_version();
    void download_update();

    const Update update_;
};
