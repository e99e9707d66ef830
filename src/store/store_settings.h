#pragma once

#include "foundation/settings.h"

/// Whether the cards are written when the program ends and read back when it starts.
inline constexpr Setting<bool> AUTO_SAVE_ON_EXIT{"AUTO_SAVE_ON_EXIT", false};

/// Texts beyond a field's limit are cut while editing and uploading.
inline constexpr Setting<bool> TRUNCATE_FIELD_LIMITS{"TRUNCATE_FIELD_LIMITS", false};
