#pragma once

/// The program from its start to its exit code. A start that fails tells the user why and gives 1.
int run_program(int argc, char* argv[]);
