#pragma once

#include <QStringList>

/// What earlier looks at saved designs have taught, for the next one.
struct LookLessons {
    QStringList ways{};      ///< in which the marketplace shows designs otherwise for good; see DesignLook
    QStringList unopened{};  ///< kinds of saves whose designs cannot be looked at; see SaveKind
};
