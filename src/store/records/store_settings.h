#pragma once

#include "foundation/settings.h"

/// Whether the cards are written when the program ends and read back when it starts.
inline constexpr Setting<bool> AUTO_SAVE_ON_EXIT{"AUTO_SAVE_ON_EXIT", false};

/// Texts beyond a field's limit are cut while editing and uploading.
inline constexpr Setting<bool> TRUNCATE_FIELD_LIMITS{"TRUNCATE_FIELD_LIMITS", false};

// What an upload leaves as it is when it edits a design: the boxes of "Skip Fields".
inline constexpr Setting<bool> SKIP_UPLOAD_COLORS{"SKIP_UPLOAD_COLORS", false};
inline constexpr Setting<bool> SKIP_UPLOAD_PRICING{"SKIP_UPLOAD_PRICING", false};
inline constexpr Setting<bool> SKIP_UPLOAD_LISTING{"SKIP_UPLOAD_LISTING", false};

/// The thumbnail colour of cards that choose none. To be read with default_thumbnail_color(): the file may hold
/// anything.
inline const Setting<QString> DEFAULT_THUMBNAIL_BG_COLOR{"DEFAULT_THUMBNAIL_BG_COLOR", {}};

/// The name of the default thumbnail colour; null: the theme's own background.
QString default_thumbnail_color(const QSettings& settings);
