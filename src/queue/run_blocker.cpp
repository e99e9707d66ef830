#include "queue/run_blocker.h"

#include "store/records/run_notices.h"

using namespace Qt::StringLiterals;

QueueMessage Obstacle::message(int card_number) const {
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
        case OldTexts:
        case UnaskedDraft:
        case UnaskedOffers:
        case Uploaded:
        case MaybeSubmitted:
            break;
    }
    return {};
}

/// What the user has only to agree to is no failure.
CardStatus::Kind Obstacle::outcome() const {
    if (kind == None) return CardStatus::None;
    const bool is_up_to_user =
        kind == OldTexts || kind == MaybeSubmitted || kind == UnaskedDraft || kind == UnaskedOffers;
    return is_up_to_user ? CardStatus::Skipped : CardStatus::Failed;
}

QString Obstacle::reason() const {
    switch (kind) {
        case MaybeSubmitted:
            return u"It has lost its Design ID while it waited and would become a second design. Start it by itself if you want that."_s;
        case OldTexts:
            return u"The new texts did not come: %1\nStart it by itself if the old ones may go online."_s.arg(details);
        case UnaskedDraft:
            return u"Its design may already be published. To turn it back into a draft, run this listing on its own."_s;
        case UnaskedOffers:
            return u"Its draft has what its template no longer has: %1. Start it by itself if that may go on sale, too."_s
                .arg(details);
        case TextsMissing:
            return u"Missing: "_s + details.split(u'\n').join(u", "_s);
        default:
            return message(0).text;
    }
}
