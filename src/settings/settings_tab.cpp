#include "settings/settings_tab.h"

#include "widgets/shadowed_column.h"

#include <QVBoxLayout>

#include <memory>

using namespace Qt::StringLiterals;

SettingsTab::SettingsTab(Fill fill, const QMargins& margins) : fill_(std::move(fill)), margins_(margins) {
    setObjectName(u"SettingsScrollArea"_s);
    setFrameShape(QFrame::NoFrame);
    setWidgetResizable(true);
    setFocusPolicy(Qt::ClickFocus);  // the Tab key skips this area, because its focus would be invisible
}

void SettingsTab::open() {
    if (!fill_) return;
    auto content = std::make_unique<ShadowedColumn>();
    column_ = new QVBoxLayout(content.get());
    column_->setContentsMargins(margins_);
    column_->setSpacing(20);
    std::exchange(fill_, nullptr)(*this);
    column_->addStretch(1);
    load();
    setWidget(content.release());  // set last, so that the whole tab appears at once
    fit_blocks();
}

void SettingsTab::add(SettingsBlock* block) {
    blocks_.append(block);
    add(static_cast<QWidget*>(block));
}

void SettingsTab::add(QWidget* control) {
    if (control->maximumWidth() == QWIDGETSIZE_MAX) {
        column_->addWidget(control);
        return;
    }
    // Centers the control with stretches. With Qt::AlignCenter, the layout would compute the height of wrapped texts
    // for the full width of the tab instead of the width of the control.
    auto* const row = new QHBoxLayout;
    row->addStretch();
    row->addWidget(control);
    row->addStretch();
    column_->addLayout(row);
}

void SettingsTab::load() {
    for (SettingsBlock* const block : std::as_const(blocks_)) block->load();
}

void SettingsTab::fit_blocks() {
    const int height = viewport()->height() - margins_.top() - margins_.bottom();
    for (SettingsBlock* const block : std::as_const(blocks_)) block->fit(height);
}

void SettingsTab::resizeEvent(QResizeEvent* event) {
    QScrollArea::resizeEvent(event);
    fit_blocks();
}
