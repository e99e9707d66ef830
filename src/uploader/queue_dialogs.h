#pragma once

#include "queue/queue_message.h"

class QWidget;

/// How the queue speaks to the user.
namespace queue_dialogs {

void show(const QueueMessage& message, QWidget* page);
void ask(const QueueQuestion& question, const std::function<void()>& confirmed, QWidget* page);

}  // namespace queue_dialogs
