#pragma once

#include "widgets/status_line.h"

/// Status line that shows why changes could not be saved. It is hidden while there is no failure to show.
class SaveStatus : public StatusLine {
    Q_OBJECT

public:
    explicit SaveStatus(const QString& changes);  ///< `changes` names the unsaved data in the message, such as "prices"

    void show_failure(const QString& failure);  ///< shows why saving failed; an empty string hides the line

private:
    const QString changes_;
};
