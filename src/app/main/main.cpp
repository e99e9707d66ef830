#include "app/start_up.h"

#include <qwindowdefs.h>  // for MinGW it renames main(), which Qt then calls

int main(int argc, char* argv[]) { return run_program(argc, argv); }
