#include "uploader/card_filter.h"

#include "store/list/card.h"

namespace {

/// Returns whether the status filter shows the card. "Failed" includes running, cancelled, skipped and unconfirmed
/// cards, since they may also need the user's attention.
bool has_status(const Card& card, CardFilter::Status status) {
    const CardStatus::Kind kind = card.status().kind();
    switch (status) {
        case CardFilter::Status::Successful:
            return kind == CardStatus::Success;
        case CardFilter::Status::Failed:
            return kind != CardStatus::None && kind != CardStatus::Success && kind != CardStatus::Queued;
        case CardFilter::Status::EditMode:
            return card.is_edit_mode();
        case CardFilter::Status::All:
            break;
    }
    return true;
}

/// Returns whether the card's brand or title contains `needle`, in the language that the card currently shows.
bool mentions(const Card& card, const QString& needle) {
    return needle.isEmpty() || card.text(card.language(), Field::Brand).toLower().contains(needle) ||
           card.text(card.language(), Field::Title).toLower().contains(needle);
}

}  // namespace

bool CardFilter::matches(const Card& card) const { return has_status(card, status) && mentions(card, needle); }
