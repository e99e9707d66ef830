#include "queue/run_blocker.h"

#include "store/list/card.h"
#include "store/records/run_notices.h"

using namespace Qt::StringLiterals;

QueueMessage RunBlocker::message(int card_number) const {
    switch (kind) {
        case InQueue:
            return {.title = {}, .text = QString(ALREADY_IN_QUEUE), .kind = QueueMessage::Kind::Tip};
        case NoArtwork:
        case UnusableArtwork:
            return {u"Image Missing"_s, u"Cannot run automation without a valid image file."_s, details};
        case NoTemplate:
            return {u"Template Required"_s, u"Please select a template or choose 'Custom settings'."_s, details};
        case TextsMissing:
            return {
                .title = u"Brand or Title Required"_s,
                .text =
                    u"Listing #%1 cannot start until the required fields are filled for the marketplaces chosen in its template."_s
                        .arg(card_number),
                .details = details,
                .kind = QueueMessage::Kind::Warning};
        case None:
        case AwaitsTexts:
        case OutdatedTexts:
        case UnapprovedDraft:
        case UnapprovedOffers:
        case Uploaded:
        case Unconfirmed:
            break;
    }
    return {};
}

/// Returns `None` if nothing blocks the card, `Skipped` if it only needs the user's approval, otherwise `Failed`.
CardStatus::Kind RunBlocker::outcome() const {
    if (kind == None) return CardStatus::None;
    const bool needs_approval =
        kind == OutdatedTexts || kind == Unconfirmed || kind == UnapprovedDraft || kind == UnapprovedOffers;
    return needs_approval ? CardStatus::Skipped : CardStatus::Failed;
}

QString RunBlocker::reason(const Card& card) const {
    const QString button = card.is_edit_mode() ? u"\"Run Edit Listing\""_s : u"\"Run This Listing\""_s;
    switch (kind) {
        case Unconfirmed:
            return u"Its Design ID was removed while it was waiting, so this run would create a second design. To create one anyway, press %1."_s
                .arg(button);
        case OutdatedTexts:
            return u"The new texts didn't arrive: %1\nTo upload the old ones, press %2."_s.arg(details, button);
        case UnapprovedDraft:
            return u"Its design may already be published. To turn it back into a draft, press %1."_s.arg(button);
        case UnapprovedOffers:
            return u"Its draft contains products or countries that its template no longer has: %1. To put them on sale, too, press %2."_s
                .arg(details, button);
        case TextsMissing:
            return u"Missing: "_s + details.split(u'\n').join(u", "_s);
        default:
            return message(0).text;
    }
}
