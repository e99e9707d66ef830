#include "settings/settings_tab.h"

#include <QVBoxLayout>

SettingsTab::SettingsTab(const QMargins& margins) {
    setObjectName(QStringLiteral("SettingsScrollArea"));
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
    const int above_the_stretch = column_->count() - 1;
    column_->insertWidget(above_the_stretch, control, 0, Qt::AlignHCenter);
}

void SettingsTab::load() {
    for (SettingsBlock* const block : std::as_const(blocks_)) block->load();
}
