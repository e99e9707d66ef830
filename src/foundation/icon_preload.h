#pragma once

/// Registers icons with IconCache, so that IconCache::initialize() builds them in advance.
void register_preload_icons();
