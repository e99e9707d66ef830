#pragma once

/// Keeps threads from crashing the program as they end. To be called before the first one starts.
void make_thread_ends_safe();
