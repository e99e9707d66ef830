/*
 * Builds the bar of bulk controls and turns button clicks into signals, without touching any card.
 * A copy request carries the languages chosen at the moment of the click, while a reset request
 * carries nothing. The controls form two groups, the language choice and the buttons, which are
 * handed together to one folding row.
 */
#include "uploader/bulk_copy_bar.h"

#include "cards/copy_language_selector.h"
#include "widgets/folding_row.h"
#include "widgets/styled_combo_box.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

using namespace Qt::StringLiterals;

BulkCopyBar::BulkCopyBar(QWidget* parent)
    : QFrame(parent),
      bulk_copy_btn(
          make_button({.text = u"Bulk Copy to Selected"_s,
                       .icon = u"fa5s.copy"_s,
                       .icon_color = AppConfig::TEXT_COLOR,
                       .object_name = u"ActionButton"_s,
                       .tooltip = u"Copy the selected listing fields to all selected listings (bulk action)"_s})),
      bulk_reset_edit_btn(make_button({.icon = u"fa5s.unlink"_s,
                                       .icon_color = AppConfig::WARNING_COLOR,
                                       .object_name = u"ActionButton"_s,
                                       .name = u"Clear edit links and status for all selected listings"_s})),
      caption_(new QLabel(u"Bulk Copy Listing"_s)) {
    // The selector QLabel#SectionLabel below takes effect through the object name that the caption
    // gets afterwards; the other labels only get the text colour.
    setObjectName(u"BulkCopyFrame"_s);
    setStyleSheet(
        AppConfig::style(u"QLabel { color: @TEXT_COLOR; }"
                         "QLabel#SectionLabel { font-size: 12pt; font-weight: bold; }"));
    caption_->setObjectName(u"SectionLabel"_s);
    // Only the selector's two combo boxes go into the layout. The selector itself is owned by the
    // bar, so it stays available to the lambda that reads it on each click.
    auto* const selector = new CopyLanguageSelector(140, this);
    connect(bulk_copy_btn, &QPushButton::clicked, this,
            [this, selector] { emit copy_requested(selector->source(), selector->destination()); });
    connect(bulk_reset_edit_btn, &QPushButton::clicked, this, &BulkCopyBar::reset_requested);

    auto* const choice = new QHBoxLayout;
    choice->setSpacing(10);
    choice->addWidget(caption_);
    choice->addWidget(new QLabel(u"Copy From"_s));
    choice->addWidget(selector->source_combo);
    choice->addWidget(new QLabel(u"To"_s));
    choice->addWidget(selector->dest_combo);
    auto* const actions = new QHBoxLayout;
    actions->setSpacing(10);
    actions->addWidget(bulk_copy_btn);
    actions->addWidget(bulk_reset_edit_btn);
    // Takes up the spare width, so that the buttons stay together on the left.
    actions->addStretch();
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins(10, 5, 10, 5);
    row->addWidget(new FoldingRow(choice, actions, 10, {{bulk_copy_btn}}));
}

/// Hides the caption in a narrow window, where it could make the row wrap and leave less space for the cards.
void BulkCopyBar::resizeEvent(QResizeEvent* event) {
    constexpr int MIN_WIDTH_WITH_CAPTION = 900;
    // The bar already has its new size here: at 900 pixels the caption shows, at 899 it is hidden.
    caption_->setVisible(width() >= MIN_WIDTH_WITH_CAPTION);
    QFrame::resizeEvent(event);
}
