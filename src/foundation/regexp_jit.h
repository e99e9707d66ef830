#pragma once

/// Turns off the JIT compiler for regular expressions on Windows, where it can crash the program when a thread ends.
/// Call before using regular expressions and before starting the first thread.
void disable_regexp_jit();
