#include "uploader/card_filter.h"

#include "store/list/card.h"

namespace {

/// Whatever was neither successful nor only waits is worth a look, so "Failed" shows running cards, too.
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

/// Looks in the Brand and Title of the language that the card shows.
bool mentions(const Card& card, const QString& needle) {
    return needle.isEmpty() || card.text(card.language(), Field::Brand).toLower().contains(needle) ||
           card.text(card.language(), Field::Title).toLower().contains(needle);
}

}  // namespace

bool CardFilter::lets_through(const Card& card) const { return has_status(card, status) && mentions(card, needle); }
