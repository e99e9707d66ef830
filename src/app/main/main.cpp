#include "app/application.h"
#include "app/load_program.h"

#include "foundation/debug_log.h"

#include <QWidget>

int main(int argc, char* argv[]) {
    load_program();
    Application app(argc, argv);
    QWidget window;
    window.show();
    const int code = app.exec();
    debug_log::close();
    return code;
}
