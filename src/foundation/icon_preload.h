#pragma once

/// Registers the icons that the pages ask for, so that IconCache::initialize() builds them in one go.
void register_preload_icons();
