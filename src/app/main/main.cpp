#include "app/start_up.h"
#include "foundation/termination.h"

int main(int argc, char* argv[]) { return exit_from_main(run_program(argc, argv)); }
