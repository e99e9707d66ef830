#pragma once

#include "queue/queue_message.h"

class QWidget;

/// Dialogs and tooltips that show the queue's messages and questions.
namespace queue_dialogs {

void show(const QueueMessage& message, QWidget* page);
bool ask(const QueueQuestion& question, QWidget* page);

}  // namespace queue_dialogs
