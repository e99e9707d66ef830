#pragma once

/// Registers the icons that the pages use, so that IconCache::initialize() builds them in advance.
void register_preload_icons();
