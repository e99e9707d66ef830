#pragma once

#include "foundation/help_step.h"

#include <QList>
#include <QString>

#include <functional>

/// What the queue tells the user. It goes on at once, read or not.
struct QueueMessage {
    enum class Kind {
        Information,
        Warning,
        Tip  ///< beside the pointer, for a moment; it has no title
    };

    QString title;
    QString text;
    QString details = {};
    QList<HelpStep> steps = {};  ///< what the user can do about it, in place of the details
    Kind kind = Kind::Information;
    bool answers_click = false;  ///< the user waits for it; any other comes by itself
};

/// What the queue wants to know before it does something that cannot be undone. Without a text it is none.
struct QueueQuestion {
    QString title;
    QString text;
    QString confirm_text;
};

/// Puts a question to the user and waits for the answer.
using AskUser = std::function<bool(const QueueQuestion& question)>;
