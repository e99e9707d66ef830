#include "uploader/card_status.h"

#include "automation/card_worker.h"
#include "cards/card_widget.h"

#include <QHash>

using namespace Qt::StringLiterals;

const CardStatus CardStatus::QUEUED{u"Queued"_s, AppConfig::PRIMARY_COLOR};
const CardStatus CardStatus::SUCCESS{u"Success"_s, AppConfig::SUCCESS_COLOR};
const CardStatus CardStatus::FAILED{u"Failed"_s, AppConfig::DANGER_COLOR};
const CardStatus CardStatus::UNPROVEN{u"Maybe submitted"_s, AppConfig::WARNING_COLOR};
const CardStatus CardStatus::CANCELLED{u"Cancelled"_s, AppConfig::WARNING_COLOR};
const CardStatus CardStatus::SKIPPED{u"Skipped"_s, AppConfig::SUBTLE_TEXT_COLOR};
const CardStatus CardStatus::NONE{u""_s, AppConfig::TEXT_COLOR};

namespace {

QString icon_of(const QString& status_text) {
    static const QHash<QString, QString> icons{
        {u"Success"_s, u"fa5s.check-circle"_s}, {u"Failed"_s, u"fa5s.times-circle"_s},
        {u"Cancelled"_s, u"fa5s.ban"_s},        {u"Skipped"_s, u"fa5s.step-forward"_s},
        {u"Queued"_s, u"fa5s.clock"_s},         {u"Cancelling..."_s, u"fa5s.hourglass-half"_s},
    };
    return icons.value(status_text, u"fa5s.question-circle"_s);
}

}  // namespace

bool CardStatus::is_final() const {
    return text == SUCCESS.text || text == FAILED.text || text == UNPROVEN.text || text == CANCELLED.text ||
           text == SKIPPED.text;
}

CardStatus CardStatus::restored(const QString& text) {
    if (text == SUCCESS.text) return SUCCESS;
    if (text == UNPROVEN.text) return UNPROVEN;
    if (text == FAILED.text || text == CANCELLED.text) return {text, AppConfig::DANGER_COLOR};
    return {text, AppConfig::SUBTLE_TEXT_COLOR};
}

void set_card_status(CardWidget& card, const CardStatus& status, const QString& tooltip) {
    card.set_status(status.text, status.color, icon_of(status.text), tooltip);
    if (status.is_final()) card.request_save();
}

void restore_card_status(CardWidget& card, const QString& text) {
    if (text.isEmpty()) return;
    const CardStatus status = CardStatus::restored(text);
    const QString tooltip = text == CardStatus::UNPROVEN.text ? QString(MAYBE_SUBMITTED) : QString();
    card.set_status(status.text, status.color, icon_of(status.text), tooltip);
}

bool is_successful(const QString& status_text) {
    return status_text.trimmed().compare(CardStatus::SUCCESS.text, Qt::CaseInsensitive) == 0;
}
