#include "uploader/bulk_actions.h"

#include "cards/card_notices.h"
#include "store/list/card_history.h"
#include "widgets/info_dialog.h"

#include <QCursor>
#include <QToolTip>
#include <QWidget>

#include <algorithm>

using namespace Qt::StringLiterals;

BulkActions::BulkActions(CardDeck& deck, CardHistory& history, QWidget* page)
    : QObject(page), deck_(deck), history_(history), page_(page) {}

void BulkActions::copy_listing_to_selected_cards(int source, int destination) {
    const QList<Card*> cards = deck_.selected_cards();
    if (cards.isEmpty()) {
        InfoDialog::show_message(page_, u"No Listings Selected"_s,
                                 u"Please select at least one listing to copy into."_s,
                                 {.icon_color = AppConfig::WARNING_COLOR});
        return;
    }
    const auto blank_count =
        std::ranges::count_if(cards, [=](const Card* card) { return card->record().texts.is_blank(source); });
    if (blank_count == cards.size()) {
        card_notices::show_nothing_to_copy(page_, source);
        return;
    }
    QString description = card_notices::texts_replaced(destination);
    if (blank_count == 1) description += u" One was skipped because it has no %1 text."_s.arg(language_name(source));
    if (blank_count > 1)
        description += u" %1 were skipped because they have no %2 text."_s.arg(QString::number(blank_count),
                                                                               language_name(source));
    history_.apply(cards, description, [=](Card& card) { card.copy_texts(source, destination); });
}

void BulkActions::reset_edit_mode_for_selected_cards() {
    const QList<Card*> cards = deck_.selected_cards();
    const auto count = std::ranges::count_if(cards, &Card::is_edit_mode);
    if (cards.isEmpty()) {
        InfoDialog::show_message(page_, u"No Listings Selected"_s, u"Select at least one listing first."_s,
                                 {.icon_color = AppConfig::WARNING_COLOR});
    } else if (count == 0) {
        InfoDialog::show_message(page_, u"No Edit Mode Listings"_s,
                                 u"None of the selected listings are currently in edit mode."_s);
    } else if (card_notices::confirm_new_design(page_, count)) {
        history_.apply(deck_.selected_cards(), card_notices::EDIT_MODE_RESET, [](Card& card) {
            if (card.is_edit_mode()) card.cancel_edit_mode();
        });
        card_notices::show_edit_mode_cleared(page_);
    }
}

void BulkActions::handle_apply_to_selected(Card* source, const CardValueKind& value) {
    QList<Card*> cards = deck_.selected_cards();
    cards.removeAll(source);
    if (cards.isEmpty()) {
        InfoDialog::show_message(page_, u"No Other Listings Selected"_s,
                                 u"To apply the '%1' please select at least one *other* listing."_s.arg(value.name()));
        return;
    }
    const QString language =
        value.kind == CardValueKind::Text ? u" (%1)"_s.arg(language_code(source->language()).toUpper()) : QString();
    history_.apply(cards, value.name() + language + u" replaced in %1."_s,
                   [&](Card& card) { card.copy_value(value, *source); });
    QToolTip::showText(QCursor::pos(), u"Applied '%1' to %2 other listings!"_s.arg(value.name()).arg(cards.size()),
                       page_, page_->rect(), 2000);
    if (value.kind == CardValueKind::Template && source->template_choice().isNull())
        card_notices::show_template_required(page_);
}
