#pragma once

#include "widgets/status_line.h"

/// Says that the latest changes are not on the disk, until they are. It takes no room while all is well.
class SaveStatus : public StatusLine {
    Q_OBJECT

public:
    explicit SaveStatus(const QString& changes);  ///< what they are called: "prices"

    void tell(const QString& failure);  ///< empty: all is saved

private:
    const QString changes_;
};
