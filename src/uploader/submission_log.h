#pragma once

#include <QSettings>
#include <QString>

/// Adds a submitted design to the list that the statistics are made of. Only "Publish" and "Save Draft" count.
void append_submission(QSettings& settings, const QString& action, bool is_edit_mode);
