#pragma once

/// Runs the program and returns its exit code. If it can't start, shows the reason and ends the process with code 1.
int run_program(int argc, char* argv[]);
