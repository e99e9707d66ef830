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
    if (failure.pauses_run())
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

    if (failure.is_unproven()) unproven_.append(card);
    if (failure.is_unproven() || failure.kind == FailureKind::Cancelled) return;
    const bool is_for_user = failure.kind == FailureKind::LoginMissing || failure.is_browser_missing();
    bool& is_told = is_for_user ? is_help_told_ : is_error_told_;
    if (failure.pauses_run())
        tell_(message, {});
    else if (!std::exchange(is_told, true))
        tell_(message, card ? QList{card} : QList<Card*>());
}

void FailureReports::forget(const QList<Card*>& cards) {
    const QSet<const Card*> gone(cards.begin(), cards.end());
    for (auto* const list : {&unproven_, &differing_})
        list->removeIf([&gone](const QPointer<Card>& card) { return gone.contains(card); });
}

void FailureReports::forget_unproven(Card* card) { unproven_.removeAll(card); }

void FailureReports::end_run() {
    is_help_told_ = false;
    QList<Card*> unproven;
    for (const auto& card : std::exchange(unproven_, {}))
        if (card && (card->is_submission_unproven() || card->status() == CardStatus::Unproven)) unproven.append(card);
    QList<Card*> differing;
    for (const auto& card : std::exchange(differing_, {}))
        if (card) differing.append(card);

    QStringList texts;
    QStringList details;
    if (!unproven.isEmpty())
        texts.append((unproven.size() == 1 ? u"Listing %1 may already have been submitted."_s
                                           : u"These listings may already have been submitted: %1."_s)
                         .arg(numbers_of(unproven)));
    if (!differing.isEmpty()) {
        texts.append(
            u"The marketplace shows these listings otherwise than they were sent: %1."_s.arg(numbers_of(differing)));
        details.append(u"Point at a card's status to read the difference."_s);
    }
    if (texts.isEmpty()) return;
    details.append(u"Run All leaves out what may be online already. Look there before you run it again."_s);
    tell_({u"Check the Marketplace"_s, texts.join(u'\n'), details.join(u'\n')}, unproven + differing);
}
