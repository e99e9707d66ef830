#pragma once

#include "foundation/help_step.h"

#include <QList>
#include <QString>

#include <functional>

/// Message to the user. The queue doesn't wait until the user closes it.
struct QueueMessage {
    enum class Kind {
        Information,
        Warning,
        Tip  ///< shown briefly beside the pointer, without a title
    };

    QString title;
    QString text;
    QString details = {};
    QList<HelpStep> steps = {};  ///< instructions for the user, shown instead of the details
    Kind kind = Kind::Information;
    bool show_immediately = false;  ///< the message opens immediately, because it responds to a click
};

/// Question for the user before a run. An empty text means that nothing needs to be asked.
struct QueueQuestion {
    QString title;
    QString text;
    QString confirm_text;
};

/// Callback that asks the user and returns whether the user has confirmed.
using AskUser = std::function<bool(const QueueQuestion& question)>;
