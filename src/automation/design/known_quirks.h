#pragma once

#include <QStringList>

/// Quirks of the marketplace that earlier checks of saved designs have found.
struct KnownQuirks {
    /// Names of values that the marketplace always shows differently than submitted; see DesignCheck::quirks().
    QStringList names{};
    /// Kinds of submissions (see SaveKind::name()) whose saved designs are not checked for now, because the latest
    /// checks were inconclusive.
    QStringList unchecked_save_kinds{};
};
