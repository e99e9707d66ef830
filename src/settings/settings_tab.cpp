#include "settings/settings_tab.h"

#include <QVBoxLayout>

using namespace Qt::StringLiterals;

SettingsTab::SettingsTab(const QMargins& margins) {
    setObjectName(u"SettingsScrollArea"_s);
    setFrameShape(QFrame::NoFrame);
    setWidgetResizable(true);

    auto* const content = new QWidget;
    column_ = new QVBoxLayout(content);
    column_->setContentsMargins(margins);
    column_->setSpacing(20);
    column_->addStretch(1);
    setWidget(content);
}

void SettingsTab::add(SettingsBlock* block) {
    blocks_.append(block);
    add(static_cast<QWidget*>(block));
}

void SettingsTab::add(QWidget* control) {
    // Centred by an alignment, a block would get the height that its texts need at the whole column's width.
    auto* const row = new QHBoxLayout;
    row->addStretch();
    row->addWidget(control);
    row->addStretch();
    const int above_the_stretch = column_->count() - 1;
    column_->insertLayout(above_the_stretch, row);
}

void SettingsTab::load() {
    for (SettingsBlock* const block : std::as_const(blocks_)) block->load();
}
