#include "queue/failure_reports.h"

#include "automation/run/automation_log.h"
#include "store/list/listing_numbers.h"

#include <QSet>

#include <utility>

using namespace Qt::StringLiterals;

namespace {

QueueMessage explain(const Card* card, const RunFailure& failure) {
    if (failure.kind == FailureKind::LoginMissing)
        return {
            u"Amazon Credentials Required"_s,
            u"Amazon credentials are missing.\n\nOpen Settings > Marketplace > Amazon Account Autologin to add your Amazon email and password, then try again."_s};
    if (failure.is_browser_missing()) return {failure.title, failure.text, failure.details, failure.steps};
    const QString listing = card ? u"Listing #%1"_s.arg(card->number()) : QString();
    if (failure.pauses_queue())
        return {u"Automation Paused"_s, failure.text, card ? listing + u" comes first when you resume."_s : QString()};
    return {failure.title, card ? listing + u": "_s + failure.text : failure.text, failure.details};
}

}  // namespace

void FailureReports::report(Card* card, const RunFailure& failure) {
    const QueueMessage message = explain(card, failure);
    const QString raw = failure.details.isEmpty() ? failure.text : failure.text + u" - "_s + failure.details;
    AutomationLog::log(
        u"ERROR"_s, u"Automation"_s, message.text,
        {{"card_number", card ? Json(card->number()) : Json("unknown")}, {"raw_error", json::from_text(raw)}});

    if (failure.is_unconfirmed()) unconfirmed_.append(card);
    if (failure.is_unconfirmed() || failure.kind == FailureKind::Cancelled) return;
    const bool can_user_fix_it = failure.kind == FailureKind::LoginMissing || failure.is_browser_missing();
    bool& was_shown = can_user_fix_it ? has_shown_setup_help_ : has_shown_error_;
    if (failure.pauses_queue())
        on_message_(message, {});
    else if (!std::exchange(was_shown, true))
        on_message_(message, card ? QList{card} : QList<Card*>());
}

void FailureReports::forget(const QList<Card*>& cards) {
    const QSet<const Card*> removed(cards.begin(), cards.end());
    for (auto* const list : {&unconfirmed_, &differing_})
        list->removeIf([&removed](const QPointer<Card>& card) { return removed.contains(card); });
}

void FailureReports::omit_unconfirmed(Card* card) { unconfirmed_.removeAll(card); }

void FailureReports::on_queue_finished() {
    has_shown_setup_help_ = false;
    QList<Card*> unconfirmed;
    for (const auto& card : std::exchange(unconfirmed_, {}))
        if (card && (card->is_submission_unconfirmed() || card->status() == CardStatus::Unconfirmed))
            unconfirmed.append(card);
    QList<Card*> differing;
    for (const auto& card : std::exchange(differing_, {}))
        if (card) differing.append(card);

    QStringList texts;
    QStringList details;
    if (!unconfirmed.isEmpty())
        texts.append((unconfirmed.size() == 1 ? u"Listing %1 may already have been submitted."_s
                                              : u"These listings may already have been submitted: %1."_s)
                         .arg(numbers_of(unconfirmed)));
    if (!differing.isEmpty()) {
        texts.append((differing.size() == 1
                          ? u"The marketplace doesn't show listing %1 as it was submitted."_s
                          : u"The marketplace doesn't show these listings as they were submitted: %1."_s)
                         .arg(numbers_of(differing)));
        details.append(u"Hover over a listing's status to see the difference."_s);
    }
    if (texts.isEmpty()) return;
    details.append(
        u"Run All skips listings that may already be online. Check the marketplace before running them again."_s);
    on_message_({u"Check the Marketplace"_s, texts.join(u'\n'), details.join(u'\n')}, unconfirmed + differing);
}
