#include "uploader/card_filter.h"

#include "store/card.h"

namespace card_filter {

bool has_status(const Card& card, Status status) {
    const CardStatus::Kind kind = card.status().kind();
    switch (status) {
        case Status::Successful:
            return kind == CardStatus::Success;
        case Status::Failed:
            return kind != CardStatus::None && kind != CardStatus::Success && kind != CardStatus::Queued;
        case Status::EditMode:
            return card.is_edit_mode();
        case Status::All:
            break;
    }
    return true;
}

bool mentions(const Card& card, const QString& needle) {
    return card.text(card.language(), Field::Brand).toLower().contains(needle) ||
           card.text(card.language(), Field::Title).toLower().contains(needle);
}

}  // namespace card_filter
