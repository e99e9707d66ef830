#include "uploader/queue_dialogs.h"

#include "widgets/confirm_dialog.h"
#include "widgets/info_dialog.h"

#include <QCursor>
#include <QToolTip>

using namespace Qt::StringLiterals;

void queue_dialogs::show(const QueueMessage& message, QWidget* page) {
    InfoOptions options{.details = message.steps.isEmpty() ? message.details : DialogText::steps(message.steps)};
    switch (message.kind) {
        case QueueMessage::Kind::Tip:
            QToolTip::showText(QCursor::pos(), message.text, page);
            return;
        case QueueMessage::Kind::Warning:
            options.icon_name = u"fa5s.exclamation-circle"_s;
            options.icon_color = AppConfig::WARNING_COLOR;
            break;
        case QueueMessage::Kind::Information:
            break;
    }
    if (message.show_immediately)
        InfoDialog::show_message(page, message.title, message.text, options);
    else
        InfoDialog::show_deferred(page, message.title, message.text, options);
}

bool queue_dialogs::ask(const QueueQuestion& question, QWidget* page) {
    return ConfirmDialog::ask(page, question.title, question.text, question.confirm_text);
}
