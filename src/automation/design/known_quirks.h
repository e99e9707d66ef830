#pragma once

#include <QStringList>

/// Quirks of the marketplace that earlier checks of saved designs have found.
struct KnownQuirks {
    /// Names of values that the marketplace always shows differently than submitted; see DesignCheck::quirks().
    QStringList names{};
    QStringList unopened_saves{};  ///< kinds of submissions whose designs can't be checked; see SaveKind::name()
};
