#pragma once

#include "foundation/settings.h"

/// Whether closing the program always keeps the session's changes, and whether the next start loads all listings.
inline constexpr Setting<bool> AUTO_SAVE_ON_EXIT{"AUTO_SAVE_ON_EXIT", false};

/// Whether texts are truncated to the length limit of their field, on cards and in uploads.
inline constexpr Setting<bool> TRUNCATE_FIELD_LIMITS{"TRUNCATE_FIELD_LIMITS", false};

// Checkboxes of "Skip Fields", which exclude values from edits of existing designs.
inline constexpr Setting<bool> SKIP_UPLOAD_COLORS{"SKIP_UPLOAD_COLORS", false};
inline constexpr Setting<bool> SKIP_UPLOAD_PRICING{"SKIP_UPLOAD_PRICING", false};
inline constexpr Setting<bool> SKIP_UPLOAD_LISTING{"SKIP_UPLOAD_LISTING", false};

/// Thumbnail color of cards without one of their own. Read it with default_thumbnail_color(), since the settings file
/// may contain an unknown name.
inline const Setting<QString> DEFAULT_THUMBNAIL_BG_COLOR{"DEFAULT_THUMBNAIL_BG_COLOR", {}};

/// Returns the name of the default thumbnail color; null for the theme's background.
QString default_thumbnail_color(const QSettings& settings);
