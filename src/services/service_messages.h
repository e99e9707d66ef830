#pragma once

#include "foundation/task_result.h"

#include <QLatin1StringView>
#include <QString>
#include <QStringList>

/// What a card says about its requests to the services.
namespace service_messages {

/// A coloured message for a status line that shows markup. Messages may hold anything that a service answered.
struct Line {
    QString text;
    QString tooltip;  ///< the whole message when the line is cut, as markup that shows it plainly
};
Line line(const QString& message, QLatin1StringView color);

/// The end of a translation by Gemini without a failure, by the names of the languages that are missing.
Line translations_complete(const QStringList& missing);

struct Dialog {
    QString title;
    QString message;
    QString details;
};
Dialog gemini_failure(const TaskError& error);  ///< by its kind, with the service's own words in the details

}  // namespace service_messages
