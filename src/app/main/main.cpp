#include "app/start_up.h"
#include "foundation/termination.h"

int main(int argc, char* argv[]) { return end_of_main(run_program(argc, argv)); }
