#pragma once

#include "services/update_check.h"

#include <QDialog>

class QLayout;

/// Settings key of the version that the user has chosen to skip. It is stored in the default QSettings, which are not
/// part of a backup.
inline const QString UPDATE_SKIPPED_VERSION = QStringLiteral("UPDATE_SKIPPED_VERSION");

/// Dialog that offers an update. The user can download it, be reminded at the next start, or skip the version.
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
