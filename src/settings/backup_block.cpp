/*
 * Offers one checkable button for each item a backup can hold and passes the user's selection on.
 * The constructor stacks the help text, the grid of item buttons and the two action buttons. A
 * click on Import or Export reads the check marks at that moment through chosen_items() and emits
 * a request signal with the result. The work itself is left to whatever is connected to those
 * signals.
 */
#include "settings/backup_block.h"

#include "foundation/icon_cache.h"
#include "widgets/button.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {

// Creates a button that starts checked. An icon serves as the check mark, so it has to be swapped
// by hand whenever the state changes.
QPushButton* create_item_button(const BackupItem& item) {
    QPushButton* const button =
        make_button({.text = u" "_s + item.name,  // the space separates the text from the check mark
                     .object_name = u"CheckboxButton"_s,
                     .tooltip = u"Include %1 in the backup."_s.arg(item.file_name())});
    button->setCheckable(true);
    button->setIconSize({14, 14});
    // The button is also the context object of the connection, so the captured pointer can't
    // outlive it.
    QObject::connect(button, &QPushButton::toggled, button, [button](bool is_chosen) {
        button->setIcon(is_chosen ? get_cached_icon(u"fa5s.check"_s, AppConfig::LIGHT_TWO) : QIcon());
    });
    // Must come after the connection above: a new button is unchecked, so this call emits
    // toggled() and thereby draws the first check mark.
    button->setChecked(true);
    return button;
}

}  // namespace

BackupBlock::BackupBlock(QSettings& settings)
    : SettingsBlock(settings, {.icon = u"fa5s.archive"_s, .title = u"Backup & Restore"_s}, {500, 380}, 15) {
    add_description(u"Backup your application data to a ZIP file, or restore it from a previous backup."_s);
    add_description(
        u"Backups don't include your artwork, marketplace login or API keys. The Chrome profile contains the "
        "browser's sign-ins, so don't share backups that include it."_s);
    rows()->addWidget(create_help());
    rows()->addWidget(create_items());

    QPushButton* const restore = make_button({.text = u"Import"_s,
                                              .icon = u"fa5s.upload"_s,
                                              .icon_color = AppConfig::TEXT_COLOR,
                                              .object_name = u"SecondaryActionButton"_s,
                                              .tooltip = u"Restore settings from a backup file."_s});
    QPushButton* const backup = make_button({.text = u"Export"_s,
                                             .icon = u"fa5s.download"_s,
                                             .object_name = u"PrimaryButton"_s,
                                             .tooltip = u"Save current settings to a backup file."_s});
    // The selection may be empty. It is passed on as it is, so the receiver has to deal with an
    // empty list.
    connect(restore, &QPushButton::clicked, this, [this] { emit import_requested(chosen_items()); });
    connect(backup, &QPushButton::clicked, this, [this] { emit export_requested(chosen_items()); });
    auto* const buttons = new QHBoxLayout;
    buttons->setSpacing(10);
    buttons->addStretch();
    buttons->addWidget(restore);
    buttons->addWidget(backup);
    rows()->addLayout(buttons);
    rows()->addStretch();
}

QWidget* BackupBlock::create_help() {
    auto* const frame = new QFrame;
    auto* const column = new QVBoxLayout(frame);
    column->setContentsMargins(15, 10, 15, 10);
    column->setSpacing(5);
    column->addWidget(new QLabel(u"How to Use This Feature"_s));
    auto* const text = new QLabel(
        u"<b>To Backup (Export):</b>"
        "<ol style=\"padding-left: 20px; margin: 0;\"><li>Select the settings you want to save.</li>"
        "<li>Click <b>Export</b> and save the .zip file in a safe place.</li></ol><br>"
        "<b>To Restore (Import):</b>"
        "<ol style=\"padding-left: 20px; margin: 0;\"><li>Select the settings you want to replace.</li>"
        "<li>Click <b>Import</b> and choose your saved .zip file.</li></ol>"_s);
    text->setTextFormat(Qt::RichText);
    text->setWordWrap(true);
    column->addWidget(text);
    return frame;
}

// Fills item_buttons_ as a side effect, so it may run only once per block. A second call would
// append more buttons than there are items.
QWidget* BackupBlock::create_items() {
    constexpr int COLUMNS = 2;
    auto* const frame = new QFrame;
    auto* const grid = new QGridLayout(frame);
    grid->setContentsMargins(0, 10, 0, 10);
    grid->setHorizontalSpacing(15);
    grid->setVerticalSpacing(8);
    for (const BackupItem& item : backup_items()) {
        // Taken before the append, so it is the position of the new button. With two columns,
        // index 3 goes to row 1, column 1.
        const auto index = int(item_buttons_.size());
        item_buttons_.append(create_item_button(item));
        grid->addWidget(item_buttons_.last(), index / COLUMNS, index % COLUMNS);
    }
    return frame;
}

// Matches buttons to items by index. If only the first and third buttons are checked, the result
// is backup_items()[0] and backup_items()[2], in that order.
QList<BackupItem> BackupBlock::chosen_items() const {
    QList<BackupItem> items;
    for (qsizetype i = 0; i < item_buttons_.size(); ++i)
        if (item_buttons_[i]->isChecked()) items.append(backup_items()[i]);
    return items;
}
