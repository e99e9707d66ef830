#pragma once

#include "queue/queue_message.h"

class QWidget;

/// How the queue speaks to the user.
namespace queue_dialogs {

void show(const QueueMessage& message, QWidget* page);
bool ask(const QueueQuestion& question, QWidget* page);

}  // namespace queue_dialogs
