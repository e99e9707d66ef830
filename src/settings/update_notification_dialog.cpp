#include "settings/update_notification_dialog.h"

#include "foundation/app_config.h"
#include "foundation/app_meta.h"
#include "foundation/icon_cache.h"
#include "widgets/button.h"
#include "widgets/desktop.h"

#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QSettings>
#include <QTextEdit>
#include <QUrl>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {

constexpr char16_t STYLE[] =
    uR"(
    #UpdateMainFrame { background: @DARK_TWO; border: 1px solid @DARK_THREE; border-radius: 15px; }
    #UpdateTitle { color: @TEXT_COLOR; font-size: 18pt; font-weight: bold; }
    #UpdateSubtitle { color: @SUBTLE_TEXT_COLOR; font-size: 11pt; }
    #VersionFrame { background: @DARK_ONE; border: 1px solid @DARK_THREE; border-radius: 8px; min-width: 120px; }
    #VersionLabel { color: @SUBTLE_TEXT_COLOR; font-size: 10pt; font-weight: 500; }
    #VersionNumber { color: @TEXT_COLOR; font-size: 14pt; font-weight: bold; }
    #VersionNumberNew { color: @SUCCESS_COLOR; font-size: 14pt; font-weight: bold; }
    #VersionArrow { color: @LIGHT_TWO; font-size: 18pt; font-weight: bold; }
    #ChangelogFrame { background: @DARK_ONE; border: 1px solid @DARK_THREE; border-radius: 8px; }
    #ChangelogHeader { color: @TEXT_COLOR; font-size: 12pt; font-weight: bold; }
    #ChangelogText { background: @DARK_THREE; border: 1px solid @BORDER_COLOR; border-radius: 6px; color: @TEXT_COLOR;
        font-size: 10pt; font-family: "@PRIMARY_FONT"; }
    QPushButton { padding: 10px 20px; border-radius: 8px; font-size: 11pt; font-weight: bold; border: none; }
    #RemindLaterButton { background: @BUTTON_CANCEL_BG; color: @TEXT_COLOR; }
    #RemindLaterButton:hover { background: @BUTTON_CANCEL_HOVER; }
    #SkipVersionButton { background: transparent; color: @SUBTLE_TEXT_COLOR; border: 1px solid @DARK_THREE; }
    #SkipVersionButton:hover { background: @DARK_THREE; border-color: @PRIMARY_COLOR; }
    #DownloadButton { background: @PRIMARY_COLOR; color: @LIGHT_TWO; }
    #DownloadButton:hover { background: @PRIMARY_LIGHT; }
)";

/// Creates a label that doesn't interpret HTML, because some of the texts come from the update server.
QLabel* make_label(const QString& text, const QString& object_name) {
    auto* const label = new QLabel(text);
    label->setObjectName(object_name);
    label->setTextFormat(Qt::PlainText);
    return label;
}

QWidget* version_box(const QString& caption, const QString& version, const QString& object_name) {
    auto* const frame = new QFrame;
    frame->setObjectName(u"VersionFrame"_s);
    auto* const column = new QVBoxLayout(frame);
    column->setContentsMargins(15, 10, 15, 10);
    column->setSpacing(5);
    for (QLabel* const label : {make_label(caption, u"VersionLabel"_s), make_label(u'v' + version, object_name)}) {
        label->setAlignment(Qt::AlignCenter);
        column->addWidget(label);
    }
    return frame;
}

}  // namespace

UpdateNotificationDialog::UpdateNotificationDialog(const Update& update, QWidget* parent)
    : QDialog(parent, Qt::FramelessWindowHint | Qt::Dialog), update_(update) {
    setWindowTitle(u"Update Available"_s);
    setModal(true);
    setAttribute(Qt::WA_TranslucentBackground);
    setFixedSize(QSize(600, 500).boundedTo(screen()->availableSize()));
    auto* const frame = new QFrame;
    frame->setObjectName(u"UpdateMainFrame"_s);
    auto* const outer = new QVBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->addWidget(frame);
    auto* const column = new QVBoxLayout(frame);
    column->setContentsMargins(25, 25, 25, 25);
    column->setSpacing(15);
    column->addLayout(create_header_section());
    column->addLayout(create_version_section());
    column->addWidget(create_changelog_section(), 1);
    column->addLayout(create_buttons_section());
    setStyleSheet(AppConfig::style(STYLE));
}

QLayout* UpdateNotificationDialog::create_header_section() {
    auto* const icon = new QLabel;
    icon->setPixmap(get_cached_icon({.name = u"fa5s.download"_s, .color = AppConfig::PRIMARY_COLOR}, QSize(32, 32)));
    auto* const texts = new QVBoxLayout;
    texts->setSpacing(5);
    texts->addWidget(make_label(u"Update Available"_s, u"UpdateTitle"_s));
    texts->addWidget(
        make_label(u"A new version of %1 is ready to download"_s.arg(AppMeta::NAME_BOTH), u"UpdateSubtitle"_s));
    auto* const row = new QHBoxLayout;
    row->setSpacing(15);
    row->addWidget(icon);
    row->addLayout(texts);
    row->addStretch();
    return row;
}

QLayout* UpdateNotificationDialog::create_version_section() {
    QLabel* const arrow = make_label(u"→"_s, u"VersionArrow"_s);
    arrow->setAlignment(Qt::AlignCenter);
    auto* const row = new QHBoxLayout;
    row->setSpacing(20);
    row->addStretch();
    row->addWidget(version_box(u"Current Version"_s, AppMeta::VERSION, u"VersionNumber"_s));
    row->addWidget(arrow);
    row->addWidget(version_box(u"Latest Version"_s, update_.latest_version, u"VersionNumberNew"_s));
    row->addStretch();
    return row;
}

QWidget* UpdateNotificationDialog::create_changelog_section() {
    auto* const text = new QTextEdit;
    text->setObjectName(u"ChangelogText"_s);
    text->setAccessibleName(u"What's New"_s);
    text->setReadOnly(true);
    text->setPlainText(update_.changelog.isNull() ? u"No changelog available."_s : update_.changelog);
    auto* const frame = new QFrame;
    frame->setObjectName(u"ChangelogFrame"_s);
    auto* const column = new QVBoxLayout(frame);
    column->setContentsMargins(15, 15, 15, 15);
    column->setSpacing(10);
    column->addWidget(make_label(u"What's New:"_s, u"ChangelogHeader"_s));
    column->addWidget(text);
    return frame;
}

QLayout* UpdateNotificationDialog::create_buttons_section() {
    QPushButton* const later = make_button({.text = u"Remind Me Later"_s, .object_name = u"RemindLaterButton"_s});
    QPushButton* const skip = make_button({.text = u"Skip This Version"_s, .object_name = u"SkipVersionButton"_s});
    QPushButton* const download =
        make_button({.text = u"Download Update"_s, .icon = u"fa5s.download"_s, .object_name = u"DownloadButton"_s});
    connect(later, &QPushButton::clicked, this, &QDialog::reject);
    connect(skip, &QPushButton::clicked, this, &UpdateNotificationDialog::skip_version);
    connect(download, &QPushButton::clicked, this, &UpdateNotificationDialog::download_update);
    auto* const row = new QHBoxLayout;
    row->setSpacing(15);
    row->addStretch();
    for (QPushButton* const button : {later, skip, download}) row->addWidget(button);
    return row;
}

void UpdateNotificationDialog::skip_version() {
    QSettings().setValue(UPDATE_SKIPPED_VERSION, update_.latest_version);
    reject();
}

void UpdateNotificationDialog::download_update() {
    if (!update_.download_url.isEmpty()) desktop().open_link(QUrl(update_.download_url));
    accept();
}
