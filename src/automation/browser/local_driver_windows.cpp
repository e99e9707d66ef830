#include "automation/browser/local_driver.h"

using namespace Qt::StringLiterals;

const QString local_driver::FILE_NAME = u"chromedriver.exe"_s;
const QString local_driver::PLATFORM = u"win64"_s;
